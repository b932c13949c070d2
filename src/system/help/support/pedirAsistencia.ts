import { leerTexto } from '#data/database/valores'
import { pedirConSesion } from '#data/session/pedirConSesion'

/** The pair that the remote desktop shows to whoever sits in front of it. */
interface AccesoRemoto {
  id: string
  clave: string
}

/** One ticket however often somebody has to try again to hand over the access. */
export class PeticionAsistencia {
  private ticket: { id: string; token: string } | undefined

  async enviar({ id, clave }: AccesoRemoto): Promise<void> {
    this.ticket ??= await abrirTicketAyuda(`Solicito asistencia remota (RustDesk ID ${id}).`)
    await pedirConSesion('POST', `/v1/ayuda/${encodeURIComponent(this.ticket.id)}/remoto`, {
      token: this.ticket.token,
      id_rustdesk: id,
      clave,
    })
  }

  /** What went wrong, by how far it came. */
  get falla(): string {
    return this.ticket ? 'No se publicó el acceso remoto' : 'No se pudo abrir el ticket de ayuda'
  }
}

async function abrirTicketAyuda(texto: string) {
  const { id, token } = await pedirConSesion('POST', '/v1/ayuda', { texto, asunto: 'Ayuda desde la app' })
  return { id: leerTexto(id), token: leerTexto(token) }
}
