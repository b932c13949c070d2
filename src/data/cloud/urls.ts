/** Base of the login server, set when the program is built (`VITE_URL_LOGIN`). Empty: there is none to ask. */
export const urlLogin = (): string => String(import.meta.env?.VITE_URL_LOGIN ?? '').replace(/\/$/, '')
