/** Keys of the local database that several services share; each key's value is its own name. */
export enum LocalDatabaseKeys {
  chart = 'chart',
  missiondescriptions = 'missiondescriptions',
  missiondatas = 'missiondatas',
  missionhistory = 'missionhistory',
  missionprogress = 'missionprogress',
  missions = 'missions',
  missionservices = 'missionservices',
  deep_learning_json_files = 'deep_learning_json_files',
  addresses = 'addresses',
  healthscore = 'healthscore',
  database = 'database',
  translations = 'translations',
  plans = 'plans',
  lessondatas = 'lessondatas',
  courses = 'courses',
  lessons = 'lessons',
}
