import { AUTORIZAR_GOOGLE, esNubeDePrueba, googleDePrueba } from '../google'
import { leerClaimsJwt } from '../leerClaimsJwt'
import type { CanalVivo, DireccionesNube, IdentidadGoogle, PuertoNube } from '../PuertoNube'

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

/** Nobody waits longer for whoever has gone to choose an account. */
const MS_PARA_VOLVER = 180_000
const alAzar = () => crypto.randomUUID() + crypto.randomUUID()

interface ClienteGoogle {
  cliente: string
  autorizar: string
}

/** An iPhone opens Google beside the installed program, and from there nothing leads back into it. */
function clienteGoogle(login: string, cliente: string): ClienteGoogle | undefined {
  if (!login || Reflect.get(navigator, 'standalone') === true) return undefined
  if (cliente) return { cliente, autorizar: AUTORIZAR_GOOGLE }
  const { ruta, ...dePrueba } = googleDePrueba
  return esNubeDePrueba(login) ? { ...dePrueba, autorizar: login + ruta } : undefined
}

/** The addresses in the small file beside the page; a relative one starts where the page is. */
export async function leerNube(): Promise<NubeNavegador> {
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
  const google = clienteGoogle(direcciones.login, texto('google'))
  const todas = {
    ...direcciones,
    api: direcciones.api || direcciones.login,
    autorMapa: texto('autorMapa'),
    telefonoSoporte: texto('telefonoSoporte'),
    correoSoporte: texto('correoSoporte'),
    google: google !== undefined,
  }
  return new NubeNavegador(todas, google)
}

/** The cloud as the file beside the page has it. */
export class NubeNavegador implements PuertoNube {
  constructor(
    readonly direcciones: DireccionesNube,
    private readonly google?: ClienteGoogle,
  ) {}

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

  /** Google leads back to a small page beside this one, which hands on what it was told. */
  async entrarConGoogle(abrir: (url: string) => Promise<boolean>): Promise<IdentidadGoogle | undefined> {
    if (!this.google) throw new Error('Este equipo no tiene configurado el acceso con Google.')
    const { cliente, autorizar } = this.google
    const [estado, nonce] = [alAzar(), alAzar()]
    const datos = {
      client_id: cliente,
      redirect_uri: new URL('google.html', location.href.split(/[?#]/)[0]).href,
      response_type: 'id_token',
      scope: 'openid email profile',
      state: estado,
      nonce,
      prompt: 'select_account',
    }
    const canal = new BroadcastChannel('google')
    try {
      const respuesta = new Promise<URLSearchParams | undefined>(cumplir => {
        setTimeout(cumplir, MS_PARA_VOLVER)
        canal.onmessage = ({ data }) => {
          const dicho = new URLSearchParams(String(data))
          if (dicho.get('state') === estado) cumplir(dicho)
        }
      })
      if (!(await abrir(`${autorizar}?${new URLSearchParams(datos)}`))) return undefined
      const idToken = (await respuesta)?.get('id_token') ?? ''
      const quien = leerClaimsJwt(idToken)
      // An old answer that somebody has kept is none to this question.
      return quien?.nonce === nonce ? { correo: String(quien.email ?? ''), idToken } : undefined
    } finally {
      canal.close()
    }
  }
}
