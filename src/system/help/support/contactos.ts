/*
 * Turns the support addresses of the platform into a list of contacts with ready-made links.
 */
import { plataforma } from '#platform/Plataforma'

const SALUDO = 'Hola Tiendora, necesito soporte'

export interface Contacto {
  titulo: string
  detalle: string
  icono: string
  enlace: string
}

/** The ways to the maker's people that this installation knows. */
export function contactosSoporte(): Contacto[] {
  const { telefonoSoporte, chatSoporte, correoSoporte } = plataforma().nube.direcciones
  // An address that can't be parsed leaves chat undefined, where new URL alone would throw and
  // take the other contacts with it.
  const chat = URL.canParse(chatSoporte) ? new URL(chatSoporte) : undefined
  chat?.searchParams.set('text', SALUDO)
  // A missing address makes its entry falsy, and the filter at the end drops it. Phone links keep
  // digits and plus signs only: "+1 (23) 45" gives "tel:+12345".
  return [
    telefonoSoporte && {
      titulo: telefonoSoporte,
      detalle: 'Teléfono',
      icono: 'call_outlined',
      enlace: `tel:${telefonoSoporte.replace(/[^\d+]/g, '')}`,
    },
    chat && {
      titulo: 'WhatsApp',
      detalle: telefonoSoporte || 'Escríbenos por chat',
      icono: 'chat_outlined',
      enlace: chat.href,
    },
    correoSoporte && {
      titulo: correoSoporte,
      detalle: 'Correo',
      icono: 'mail_outlined',
      enlace: `mailto:${correoSoporte}`,
    },
  ].filter(contacto => Boolean(contacto)) as Contacto[]
}

export const haySoporte = (): boolean =>
  contactosSoporte().length > 0 || Boolean(plataforma().nube.direcciones.login)
