import type { CanalVivo, DireccionesNube, PuertoNube } from '../PuertoNube'

/** How a server ends the line of a session that is over: a browser isn't told why one was refused. */
const SESION_CERRADA = 4401
const ARCHIVO = 'nube.json'
const CAMPOS = [
  'login',
  'api',
  'storage',
  'legal',
  'cuenta',
  'mapa',
  'lugares',
  'llegar',
  'ayudaWeb',
  'chatSoporte',
] as const

/** The addresses in the small file beside the page; a relative one starts where the page is. */
export async function leerDirecciones(): Promise<DireccionesNube> {
  const leidas: Record<string, unknown> = await fetch(ARCHIVO)
    .then(respuesta => (respuesta.ok ? respuesta.json() : {}))
    .catch(() => ({}))
  const direccion = (campo: (typeof CAMPOS)[number]) => {
    const texto = leidas[campo]
    if (typeof texto !== 'string' || !texto.trim()) return ''
    const url = URL.canParse(texto, location.href) ? new URL(texto, location.href) : undefined
    // The places for numbers in the address of a map's pictures stay readable.
    return url && /^https?:$/.test(url.protocol)
      ? url.href.replace(/\/$/, '').replace(/%7B([xyz])%7D/g, '{$1}')
      : ''
  }
  const texto = (campo: string) => (typeof leidas[campo] === 'string' ? leidas[campo].trim() : '')
  const direcciones = Object.fromEntries(CAMPOS.map(campo => [campo, direccion(campo)])) as Record<
    (typeof CAMPOS)[number],
    string
  >
  return {
    ...direcciones,
    api: direcciones.api || direcciones.login,
    autorMapa: texto('autorMapa'),
    telefonoSoporte: texto('telefonoSoporte'),
    correoSoporte: texto('correoSoporte'),
    google: false,
  }
}

/** The cloud as the file beside the page has it. */
export class NubeNavegador implements PuertoNube {
  constructor(readonly direcciones: DireccionesNube) {}

  abrirCanal(url: string): Promise<CanalVivo> {
    return new Promise((cumplir, rechazar) => {
      const socket = new WebSocket(url)
      const llegados: string[] = []
      let espera: { llegar(texto?: string): void; fallar(error: Error): void } | undefined
      let codigo = 0
      const terminado = () => {
        if (codigo === SESION_CERRADA) throw new Error('La nube cerró esta sesión (401)')
        return undefined
      }
      socket.onmessage = ({ data }) => {
        if (espera) espera.llegar(String(data))
        else llegados.push(String(data))
        espera = undefined
      }
      socket.onclose = ({ code }) => {
        codigo = code
        rechazar(new Error('La nube no contesta'))
        try {
          espera?.llegar(terminado())
        } catch (error) {
          espera?.fallar(error as Error)
        }
      }
      socket.onopen = () =>
        cumplir({
          recibir: async () => {
            if (llegados.length) return llegados.shift()
            if (socket.readyState !== socket.OPEN) return terminado()
            return new Promise<string | undefined>((llegar, fallar) => {
              espera = { llegar, fallar }
            })
          },
          enviar: async texto => socket.send(texto),
          cerrar: async () => socket.close(),
        })
    })
  }

  async entrarConGoogle(): Promise<undefined> {
    throw new Error('El acceso con Google aún no está disponible en este equipo.')
  }
}
