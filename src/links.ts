/** Every outside address that the application leads to. Put your own here before you build. */
export const links = {
  site: 'https://morvane.example.com',
  news: 'https://morvane.example.com/updates',
  roadmap: 'https://morvane.example.com/roadmap',
  blog: 'https://morvane.example.com/blog',
  reviews: 'https://morvane.example.com/reviews',
  contactEmail: 'contact@morvane.example.com',

  help: 'https://help.morvane.example.com',
  browserHelp: 'https://help.morvane.example.com/supported-browsers',
  realTimeHelp: 'https://help.morvane.example.com/real-time-collaboration',
  markdownHelp: 'https://help.morvane.example.com/markdown',
  queryHelp: 'https://help.morvane.example.com/query-language',
}
