/** Every outside address that the application leads to. Put your own here before you build. */
export const links = {
  site: 'https://morvane.example.com',
  news: 'https://morvane.example.com/updates',
  roadmap: 'https://morvane.example.com/roadmap',
  blog: 'https://morvane.example.com/blog',
  frenchBlog: 'https://morvane.example.com/fr/blog',
  reviews: 'https://morvane.example.com/reviews',
  contactEmail: 'contact@morvane.example.com',

  help: 'https://help.morvane.example.com',
  apiDocumentation: 'https://help.morvane.example.com/api',
  browserHelp: 'https://help.morvane.example.com/supported-browsers',
  realTimeHelp: 'https://help.morvane.example.com/real-time-collaboration',
  markdownHelp: 'https://help.morvane.example.com/markdown',
  personalDataHelp: 'https://help.morvane.example.com/personal-data',
  orgMembersHelp: 'https://help.morvane.example.com/team-members',
  queryHelp: 'https://help.morvane.example.com/query-language',
}

/** The service that draws the maps of location fields, its key (URL-encoded), and the page that a map opens. */
export const maps = {
  STATIC_MAP_URL: 'https://maps.example.com/static',
  STATIC_MAP_API_KEY: '',
  MAP_SEARCH_URL: 'https://maps.example.com/search',
}

/** The scripts of the cloud storages' file pickers. */
export const pickerScripts = {
  dropbox: 'https://www.dropbox.com/static/api/2/dropins.js',
  google: 'https://apis.google.com/js/api.js',
  oneDrive: 'https://js.live.net/v7.2/OneDrive.js',
}
