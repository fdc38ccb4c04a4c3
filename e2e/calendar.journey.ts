import { expect, journey, untilQuiet, writeIn } from './journey';

journey('Somebody plans an event, and a guest says that he comes', async ({ openClient }) => {
  const host = await openClient({ user: 'office@marigold.example' });
  await host.waitForURL(/menu/);
  await host.goto(`${host.url().split('#')[0]}#/menu/calendar`);
  const today = await host.locator('calendar-page h2[aria-live]').textContent();
  // However fast somebody clicks through the days, the page must show the last one.
  for (let day = 0; day < 10; day++) await host.getByRole('button', { name: 'Next day' }).click();
  for (let day = 0; day < 10; day++) await host.getByRole('button', { name: 'Previous day' }).click();
  await expect(host.locator('calendar-page h2[aria-live]')).toHaveText(today!);
  await host.locator('calendar-page').getByRole('button', { name: 'Create' }).click();
  await writeIn(host.getByRole('textbox', { name: 'Title' }), 'Refit talk');
  await host.getByText('Private', { exact: true }).click();
  await host.getByText('Public', { exact: true }).last().click();
  await host.getByRole('button', { name: 'Create' }).last().click();
  await expect(host.locator('app-live-list').getByText('Refit talk')).toBeVisible();

  const guest = await openClient({ user: 'store@marigold.example' });
  await guest.waitForURL(/menu/);
  await guest.goto(`${guest.url().split('#')[0]}#/menu/calendar`);
  await guest.locator('app-live-list').getByText('Refit talk').click();
  const event = guest.locator('app-feed-dialog-page');
  await event.getByRole('button', { name: 'Participate (0)' }).click();
  await expect(event.getByText('You are coming')).toBeVisible();
  await event.getByRole('button', { name: 'Close' }).click();
  await expect(guest.getByText('Taking part').first()).toBeVisible();
  await guest.reload();
  await expect(guest.getByText('Taking part').first()).toBeVisible();

  // Remind the people who have not answered.
  const silent = await openClient({ user: 'seller@marigold.example', device: 'phone' });
  // The phone has to be known to the backend before it gets notifications.
  await untilQuiet(silent);
  await host.reload();
  await host.locator('app-live-list').getByText('Refit talk').hover();
  await host.locator('app-live-list').getByRole('button', { name: 'More' }).click();
  await host.getByText('Remind', { exact: true }).click();
  const reminded = silent.locator('zux-toast').getByText('Please have a look.').waitFor();
  await host.getByRole('button', { name: 'Send' }).click();
  await expect(host.locator('zux-toast').getByText('The reminder is on its way.')).toBeVisible();
  await reminded;
});

journey('A planner carries missions into the week of two people', async ({ openClient }) => {
  const page = await openClient({ user: 'region@marigold.example' });
  await page.waitForURL(/menu/);
  await page.goto(`${page.url().split('#')[0]}#/menu/scheduler`);
  const unplanned = page.locator('scheduler-page .source');
  const calendar = page.locator('zux-grid-calendar');
  await expect(calendar.locator('.ec-event').first()).toBeVisible();
  await expect(calendar.locator('.ec-col-group.ec-today time')).toBeInViewport();
  const area = (await calendar.locator('.kit').boundingBox())!;
  const plan = {
    'Repaint the stock room door': 0.3,
    'Count the spare hangers': 0.55,
    'Measure the window for the new blind': 0.8,
  };
  for (const [title, share] of Object.entries(plan)) {
    await unplanned.locator('.row', { hasText: title }).hover({ position: { x: 60, y: 20 } });
    await page.mouse.down();
    await page.mouse.move(area.x + area.width * share, area.y + area.height * 0.6, { steps: 5 });
    await page.mouse.up();
    await expect(unplanned.getByText(title)).toBeHidden();
    await expect(calendar.getByText(title)).toBeVisible();
  }
  const ticked = unplanned.locator('.row', { hasText: 'Train a second person at the till' });
  await ticked.locator('.mark').click();
  await page.getByRole('button', { name: 'Schedule' }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(ticked).toBeHidden();
});

journey('A store manager puts a mission on another day, unless it is refused', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example', path: 'menu/calendar' });
  const missions = page.locator('calendar-page app-live-list', { hasText: 'Missions' });
  const title = missions.getByText('Before the inspection');
  await page.getByRole('button', { name: 'Next day' }).click();
  await expect(title).toBeVisible();
  const schedule = async () => {
    await title.hover();
    await missions.getByRole('button', { name: 'Schedule' }).click();
    const dialog = page.locator('app-schedule-page');
    await dialog.locator('zux-form-date-time').click();
    // The page behind the dialog has a calendar, too.
    const days = page.locator('zux-ion-modal').last().locator('zux-calendar');
    await days.getByRole('button', { name: 'Next' }).click();
    await days.getByText('20', { exact: true }).click();
    await page.getByRole('button', { name: 'Done' }).click();
    await dialog.getByRole('button', { name: 'Save' }).click();
  };
  await page.route('**/missionSchedule', (route) =>
    route.fulfill({ status: 403, json: { error: { name: 'AuthorizationRequired' } } }),
  );
  await schedule();
  await page.getByText('You may not change this mission').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(title).toBeVisible();
  await page.unroute('**/missionSchedule');
  await schedule();
  await expect(title).toBeHidden();
});
