import es from 'dayjs/locale/es'

// The library's own short dates are long: "14 de ene de 2027".
Object.assign(es.formats, { ll: 'D MMM YYYY', lll: 'D MMM YYYY H:mm' })
