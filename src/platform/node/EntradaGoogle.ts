import { createHash, randomBytes } from 'node:crypto'
import http from 'node:http'
import type { AddressInfo } from 'node:net'
import { AUTORIZAR_GOOGLE } from '../google'
import { leerClaimsJwt } from '../leerClaimsJwt'
import type { IdentidadGoogle } from '../PuertoNube'

export interface ClienteGoogle {
  cliente: string
  secreto?: string
  /** Where Google asks the user, and where a code becomes a token. */
  autorizar: string
  canjear: string
}

export const googleReal = {
  autorizar: AUTORIZAR_GOOGLE,
  canjear: 'https://oauth2.googleapis.com/token',
}

const MS_PARA_VOLVER = 180_000
const aleatorio = (bytes: number) => randomBytes(bytes).toString('base64url')
const retoPkce = (verificador: string) => createHash('sha256').update(verificador).digest('base64url')

const paginaListo = `<!doctype html><html lang="es"><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1"><title>Tiendora</title></head>
<body style="font-family:sans-serif;text-align:center;padding-top:15vh"><h2>Listo</h2><p>Volviendo a Tiendora…</p>
<p>Ya puedes cerrar esta pestaña.</p>
<script>try { window.close() } catch {}</script></body></html>`

/** Signing in with Google: its page opens in the browser and leads back to a small server that only this machine reaches. */
export class EntradaGoogle {
  private servidor = http.createServer()
  private verificador = aleatorio(48)
  private estado = aleatorio(24)
  private regreso = ''
  private codigo: Promise<string | undefined>

  constructor(private google: ClienteGoogle) {
    this.codigo = this.esperarCodigo()
  }

  /** The address that the user must open. */
  async iniciar(): Promise<string> {
    await new Promise<void>((cumplir, rechazar) => {
      this.servidor.once('error', rechazar)
      this.servidor.listen(0, '127.0.0.1', cumplir)
    })
    this.regreso = `http://127.0.0.1:${(this.servidor.address() as AddressInfo).port}`
    const datos = {
      client_id: this.google.cliente,
      redirect_uri: this.regreso,
      response_type: 'code',
      scope: 'openid email profile',
      code_challenge: retoPkce(this.verificador),
      code_challenge_method: 'S256',
      state: this.estado,
      nonce: aleatorio(24),
      prompt: 'select_account',
    }
    return `${this.google.autorizar}?${new URLSearchParams(datos)}`
  }

  async terminar(): Promise<IdentidadGoogle | undefined> {
    try {
      const codigo = await this.codigo
      if (!codigo) return undefined
      const idToken = await this.canjear(codigo)
      return { correo: String(leerClaimsJwt(idToken)?.email ?? ''), idToken }
    } finally {
      this.cancelar()
    }
  }

  cancelar() {
    this.servidor.close()
    this.servidor.closeAllConnections()
  }

  private esperarCodigo(): Promise<string | undefined> {
    return new Promise(cumplir => {
      const limite = setTimeout(() => cumplir(undefined), MS_PARA_VOLVER)
      this.servidor.once('close', () => {
        clearTimeout(limite)
        cumplir(undefined)
      })
      this.servidor.on('request', (peticion, respuesta) => {
        const datos = new URLSearchParams(peticion.url?.split('?')[1])
        if (!datos.has('code') && !datos.has('error')) return respuesta.writeHead(404).end()
        respuesta.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(paginaListo, () => {
          const propia = datos.get('state') === this.estado && !datos.has('error')
          cumplir(propia ? (datos.get('code') ?? undefined) : undefined)
        })
      })
    })
  }

  private async canjear(code: string): Promise<string> {
    const { cliente, secreto, canjear } = this.google
    const datos = new URLSearchParams({ code, client_id: cliente })
    if (secreto) datos.set('client_secret', secreto)
    datos.set('code_verifier', this.verificador)
    datos.set('redirect_uri', this.regreso)
    datos.set('grant_type', 'authorization_code')
    const respuesta = await fetch(canjear, { method: 'POST', body: datos })
    const texto = await respuesta.text()
    if (!respuesta.ok) throw new Error(mensajeRechazoGoogle(texto, respuesta.status))
    const idToken = leerObjeto(texto).id_token
    if (typeof idToken === 'string' && idToken) return idToken
    throw new Error('Google no devolvió id_token. Revisa el client de escritorio.')
  }
}

function leerObjeto(texto: string): Record<string, unknown> {
  try {
    return Object(JSON.parse(texto))
  } catch {
    return {}
  }
}

function mensajeRechazoGoogle(cuerpo: string, estado: number): string {
  const { error_description, error } = leerObjeto(cuerpo)
  const motivo = error_description ?? error
  return typeof motivo === 'string' && motivo.trim()
    ? `Google rechazó el acceso: ${motivo.trim()}`
    : `Google rechazó el canje del código (HTTP ${estado}).`
}
