/** What people write in place of the names by which the list of towns knows them. */

// prettier-ignore
export const GREEK: Record<string, string> = {
  α: 'a', β: 'v', γ: 'g', δ: 'd', ε: 'e', ζ: 'z', η: 'i', θ: 'th', ι: 'i', κ: 'k', λ: 'l', μ: 'm',
  ν: 'n', ξ: 'x', ο: 'o', π: 'p', ρ: 'r', σ: 's', τ: 't', υ: 'y', φ: 'f', χ: 'ch', ψ: 'ps', ω: 'o',
};

/** The provinces of Canada by their numbers in the list of towns. */
// prettier-ignore
export const PROVINCES: Record<string, string> = {
  '01': 'AB', '02': 'BC', '03': 'MB', '04': 'NB', '05': 'NL', '07': 'NS', '08': 'ON', '09': 'PE', '10': 'QC', '11': 'SK',
  '12': 'YT', '13': 'NT', '14': 'NU',
};

/** The states and provinces of North America by their names, as there are towns called "New York", "Washington" and "Ontario", too. */
// prettier-ignore
export const STATES: Partial<Record<string, string>> = {
  alabama: 'AL', alaska: 'AK', arizona: 'AZ', arkansas: 'AR', california: 'CA', colorado: 'CO', connecticut: 'CT', delaware: 'DE',
  florida: 'FL', georgia: 'GA', hawaii: 'HI', idaho: 'ID', illinois: 'IL', indiana: 'IN', iowa: 'IA', kansas: 'KS',
  kentucky: 'KY', louisiana: 'LA', maine: 'ME', maryland: 'MD', massachusetts: 'MA', michigan: 'MI', minnesota: 'MN',
  mississippi: 'MS', missouri: 'MO', montana: 'MT', nebraska: 'NE', nevada: 'NV', 'new hampshire': 'NH', 'new jersey': 'NJ',
  'new mexico': 'NM', 'new york': 'NY', 'north carolina': 'NC', 'north dakota': 'ND', ohio: 'OH', oklahoma: 'OK', oregon: 'OR',
  pennsylvania: 'PA', 'rhode island': 'RI', 'south carolina': 'SC', 'south dakota': 'SD', tennessee: 'TN', texas: 'TX',
  utah: 'UT', vermont: 'VT', virginia: 'VA', washington: 'WA', 'west virginia': 'WV', wisconsin: 'WI', wyoming: 'WY',
  alberta: 'AB', 'british columbia': 'BC', manitoba: 'MB', 'new brunswick': 'NB', 'nova scotia': 'NS', ontario: 'ON',
  quebec: 'QC', saskatchewan: 'SK',
};

/** Large towns with their name in the list, their country, and what else they are called, at home or in English and French. */
// prettier-ignore
export const OTHER_NAMES: readonly (readonly [name: string, country: string, others: string])[] = [
  ['Antwerpen', 'BE', 'Antwerp, Anvers'], ['Athens', 'GR', 'Αθήνα, Athènes'], ['Beijing', 'CN', '北京'], ['Belgrade', 'RS', 'Beograd'],
  ['Brussels', 'BE', 'Bruxelles, Brussel'], ['Bucharest', 'RO', 'București, Bucarest'], ['Copenhagen', 'DK', 'København, Copenhague'],
  ['Corfu', 'GR', 'Κέρκυρα'], ['Florence', 'IT', 'Firenze'], ['Genoa', 'IT', 'Genova'], ['Genève', 'CH', 'Geneva, Genf'],
  ['Gent', 'BE', 'Ghent, Gand'], ['Göteborg', 'SE', 'Gothenburg'], ['Irákleion', 'GR', 'Ηράκλειο, Heraklion'], ['Kyiv', 'UA', 'Київ, Kiev'],
  ['Köln', 'DE', 'Cologne'], ['Lisbon', 'PT', 'Lisboa, Lisbonne'], ['London', 'GB', 'Londres'], ['Milan', 'IT', 'Milano'],
  ['Moscow', 'RU', 'Москва, Moskva, Moscou'], ['Munich', 'DE', 'München'], ['Naples', 'IT', 'Napoli'], ['Nürnberg', 'DE', 'Nuremberg'],
  ['Piraeus', 'GR', 'Πειραιάς'], ['Prague', 'CZ', 'Praha'], ['Rome', 'IT', 'Roma'], ['Seoul', 'KR', '서울'], ['Sevilla', 'ES', 'Seville'],
  ['Sofia', 'BG', 'София'], ['The Hague', 'NL', 'Den Haag, La Haye'], ['Tokyo', 'JP', '東京'], ['Turin', 'IT', 'Torino'], ['Venice', 'IT', 'Venezia'],
  ['Vienna', 'AT', 'Wien'], ['Warsaw', 'PL', 'Warszawa, Varsovie'], ['Zürich', 'CH', 'Zurigo'],
  ['New York City', 'US', 'New York'], ['Washington, D.C.', 'US', 'Washington'],
];
