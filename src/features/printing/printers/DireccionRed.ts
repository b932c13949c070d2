import { makeAutoObservable } from 'mobx'
import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { avisarImpresora } from '../avisarImpresora'
import { esHostValido } from '../impresora'

const MS_PRUEBA = 4000

interface Direccion {
  readonly ip: string
  readonly puerto: number
}

interface De {
  /** Of its notices. */
  titulo: string
  /** An address as it may look. */
  ejemplo: string
  leer: () => Direccion
  guardar: (nueva: Direccion) => Promise<void>
}

/** Where a printer is in the network, as somebody types it. It is stored as soon as it can be an address. */
export class DireccionRed {
  ip: string
  puerto: string
  error: string | undefined = undefined

  constructor(readonly de: De) {
    const { ip, puerto } = de.leer()
    this.ip = ip
    this.puerto = String(puerto)
    makeAutoObservable(this, { de: false }, { autoBind: true })
  }

  escribirIp(texto: string) {
    this.ip = texto
    this.error = undefined
  }

  escribirPuerto(texto: string) {
    this.puerto = texto
  }

  async confirmar(): Promise<boolean> {
    const { ejemplo, leer, guardar } = this.de
    if (!esHostValido(this.ip)) {
      this.error = `Escribe una IP válida, ej. ${ejemplo}`
      return false
    }
    const guardado = guardar({ ip: this.ip.trim(), puerto: Number(this.puerto) })
    // Now, not when it is on disk: the user may be typing the port by then.
    this.puerto = String(leer().puerto)
    await guardado
    return true
  }

  /** For whoever prints from another place of the page, where he doesn't see the field. */
  async exigir(): Promise<boolean> {
    const bien = await this.confirmar()
    if (!bien) mostrarAviso(this.de.titulo, this.error!)
    return bien
  }

  async probar() {
    if (!(await this.confirmar())) return
    const { titulo, leer } = this.de
    const { ip, puerto } = leer()
    try {
      const conexion = await plataforma().tcp.conectar(ip, puerto, MS_PRUEBA)
      await conexion.cerrar()
      mostrarAviso(titulo, `Conexión correcta con ${ip}:${puerto}`)
    } catch (error) {
      const mensaje = `No responde ${ip}:${puerto}. Revisa que esté encendida y en la misma red.`
      avisarImpresora(titulo, mensaje, error)
    }
  }
}
