/** A moment so many days from the day on which the demo data is made. */
export function daysFrom(today: Date, days: number, hour = 9, minute = 0): Date {
  const date = new Date(today);
  date.setDate(date.getDate() + days);
  date.setHours(hour, minute, 0, 0);
  return date;
}

/** The same for the past, and so never later than now. */
export function daysAgo(today: Date, days: number, hour = 9, minute = 0): Date {
  const date = daysFrom(today, -days, hour, minute);
  return date < today ? date : new Date(today.getTime() - (25 - hour) * 60_000);
}
