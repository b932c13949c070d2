/** Where Google asks somebody which account is his. */
export const AUTORIZAR_GOOGLE = 'https://accounts.google.com/o/oauth2/v2/auth'

/** The stand-in of the cloud has a chooser of its own. */
export const esNubeDePrueba = (login: string) =>
  /^http:\/\/(127\.\d+\.\d+\.\d+|localhost)(:\d+)?$/.test(login)

export const googleDePrueba = { cliente: 'tiendora', ruta: '/prueba/google' }
