const motivos: Record<string, string> = {
  ECONNREFUSED: 'está encendido, pero no acepta conexiones en ese puerto',
  ENOTFOUND: 'no existe en esta red',
  EHOSTUNREACH: 'no está en esta red',
  ENETUNREACH: 'no está en esta red',
}

/** Why another device can't be reached, in words that help whoever has to look for it. */
export const motivoDeRed = ({ code = '' }: NodeJS.ErrnoException): string | undefined => motivos[code]
