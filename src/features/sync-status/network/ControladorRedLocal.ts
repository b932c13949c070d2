import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { folioCortoOffline } from '#business/document/folioCortoOffline'
import { avalarLoDeAqui } from '#data/access/avalarAjustes'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { probarConexionLan, type ResultadoPruebaLan } from '#data/lan/ClienteLan'
import {
  type ConfigRedLocal,
  generarClaveLan,
  LETRAS_DE_CLAVE,
  leerPuerto,
  type ModoConexionRed,
  type OrigenOperacion,
  origenDeConfig,
  PUERTO_LAN,
} from '#data/lan/ConfigRedLocal'
import { negocioDeAqui } from '#data/lan/negocioRed'
import { puedeSerServidor as hayServidor } from '#data/lan/ServicioRedLocal'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import type { TonoAviso } from '#ui/tonos'
import { loQueQueda, sincronizarAhora } from '../sincronizarAhora'
import { servidorConocido } from './servidorCompartido'

const puertoDeUsuario = (puerto: number) => puerto >= 1024 && puerto <= 65535

/** Of a device that nobody has named. */
const NOMBRES_USUALES = ['Caja Principal', 'Estación']
const nombreUsual = (modo: ModoConexionRed) => NOMBRES_USUALES[modo === 'servidorLocal' ? 0 : 1]!

function validarConfigRed({ modo, hostServidor, puerto, claveLan }: ConfigRedLocal): string | undefined {
  // What a role that was given up needed no longer shows, and can't be put right.
  if (modo === 'nubeDirecto') return undefined
  if (!puertoDeUsuario(puerto)) return 'El puerto debe estar entre 1024 y 65535.'
  if (modo === 'servidorLocal' && claveLan.length < LETRAS_DE_CLAVE)
    return `La clave compartida necesita ${LETRAS_DE_CLAVE} letras o números: una más corta se adivina.`
  return modo === 'estacionLan' && !hostServidor
    ? 'Escribe la IP o nombre de equipo del Servidor Local (ej. 192.168.1.50).'
    : undefined
}

/** What the fields hold, as typed. */
interface Campos {
  nombre: string
  host: string
  puerto: string
  clave: string
}

/** What came of the last thing that was done here. Said once more it is another one: the page shows it again. */
interface Dicho {
  readonly texto: string
  readonly tono: TonoAviso
}

/** How this device is linked with the others of the shop: chosen here, and in force once it is saved. */
export class ControladorRedLocal {
  config: ConfigRedLocal
  campos: Campos
  guardando = false
  probando = false
  sincronizando = false
  resultadoPrueba: ResultadoPruebaLan | undefined
  dicho: Dicho | undefined
  private vigente: string

  constructor(readonly puedeSerServidor = hayServidor()) {
    this.config = buscar('ServicioRedLocal').config
    const { nombreEquipo, hostServidor, puerto, claveLan } = this.config
    this.campos = { nombre: nombreEquipo, host: hostServidor, puerto: String(puerto), clave: claveLan }
    this.vigente = this.elegido
    makeAutoObservable(
      this,
      {
        config: observableRef,
        resultadoPrueba: observableRef,
        dicho: observableRef,
        puedeSerServidor: false,
      },
      { autoBind: true },
    )
    if (!this.puedeSerServidor) return
    void buscar('ServidorLocalLan').actualizarIps()
    // An older program let other tills join without noting who had decided how the shop sells.
    if (this.config.modo === 'servidorLocal') void this.avalarLoVigente(true)
  }

  /** Whoever lets other tills join here wants them to go by what has held until now, as far as he decides it. */
  private async avalarLoVigente(deAntes: boolean) {
    const base = baseLocalAbierta()
    if (base) await avalarLoDeAqui(base, deAntes).catch(() => {})
  }

  get mensaje(): string {
    return this.dicho?.texto ?? ''
  }

  private decir(texto: string, tono: TonoAviso = 'exito') {
    this.dicho = { texto, tono }
  }

  private get elegido(): string {
    return JSON.stringify([this.config.modo, this.campos])
  }

  /** Something was chosen or typed that isn't in force yet. */
  get tocado(): boolean {
    return this.elegido !== this.vigente
  }

  get origen(): OrigenOperacion {
    return origenDeConfig(this.config, this.puedeSerServidor)
  }

  /** As tickets have it. */
  get folio(): string {
    return folioCortoOffline('', this.config.modo === 'nubeDirecto' ? '' : this.origen.folioPrefijo)
  }

  escribir(campo: keyof Campos, texto: string) {
    this.campos[campo] = texto
    // He is putting right what was wrong.
    if (this.dicho?.tono === 'error') this.dicho = undefined
    // It told of another address, or of another key.
    if (campo !== 'nombre') this.resultadoPrueba = undefined
  }

  elegirModo(modo: ModoConexionRed) {
    if (modo === 'servidorLocal' && !this.puedeSerServidor) {
      return this.decir('El modo Servidor Local LAN solo puede activarse en una PC con Windows.', 'error')
    }
    const vigente = buscar('ServicioRedLocal').config
    if (modo === 'estacionLan' && vigente.modo !== modo) {
      const { host, puerto } = servidorConocido() ?? {}
      const conocido = !this.campos.host.trim() && host && { host, puerto: String(puerto) }
      // The key that this device made up opens no other one; that of a server which it only left for a while still does.
      const suya = vigente.modo === 'nubeDirecto' && vigente.hostServidor !== ''
      this.campos = { ...this.campos, ...conocido, clave: suya ? vigente.claveLan : '' }
    }
    // Whoever only looked at another role doesn't shut the stations out: they know the key in force.
    if (modo === 'servidorLocal' && vigente.modo === modo && !this.campos.clave.trim())
      this.campos.clave = vigente.claveLan
    // A station that was once the server isn't the main till any more. Without the shop's network it may well be.
    const usual = modo === vigente.modo || modo === 'nubeDirecto' ? vigente.nombreEquipo : nombreUsual(modo)
    const nombreDe = (nombre: string) => (NOMBRES_USUALES.includes(nombre) ? usual : nombre)
    this.campos.nombre = nombreDe(this.campos.nombre)
    const nombreEquipo = nombreDe(this.config.nombreEquipo)
    this.config = { ...this.config, modo, nombreEquipo, claveLan: this.leerClave(modo) }
    this.resultadoPrueba = undefined
    this.dicho = undefined
  }

  generarClave() {
    this.campos.clave = generarClaveLan()
    this.config = { ...this.config, claveLan: this.campos.clave }
    this.decir('Se generó una nueva clave de red local. Guarda los cambios y actualiza tus estaciones.')
  }

  async copiarIp(ip: string) {
    await plataforma().sistema.copiar(ip)
    this.decir(`IP ${ip} copiada al portapapeles.`)
  }

  /** A server always has a key. */
  private leerClave(modo: ModoConexionRed): string {
    const clave = this.campos.clave.trim()
    if (clave || modo !== 'servidorLocal') return clave
    this.campos.clave = generarClaveLan()
    return this.campos.clave
  }

  /** The server shows its addresses with the port behind them, and so they are copied by hand. */
  private separarPuerto() {
    const [, host, puerto] = /^([^/:\s]+):(\d+)$/.exec(this.campos.host.trim()) ?? []
    if (host && puerto) this.campos = { ...this.campos, host, puerto }
  }

  private leerFormulario(): ConfigRedLocal {
    this.separarPuerto()
    const { modo } = this.config
    const { nombre, host, puerto } = this.campos
    return {
      ...this.config,
      puerto: puerto.trim() ? leerPuerto(puerto) : PUERTO_LAN,
      claveLan: this.leerClave(modo),
      nombreEquipo: nombre.trim() || nombreUsual(modo),
      hostServidor: host.trim(),
    }
  }

  async probar() {
    const { modo, claveLan, hostServidor, puerto } = this.leerFormulario()
    const host = modo === 'servidorLocal' ? '127.0.0.1' : hostServidor
    const falta = !host
      ? 'Ingresa la IP del Servidor Local antes de probar.'
      : !puertoDeUsuario(puerto) && 'Puerto inválido (usa un número entre 1024 y 65535).'
    if (falta) {
      this.resultadoPrueba = { ok: false, mensaje: falta, servidorNombre: '', latenciaMs: 0 }
      return
    }
    this.probando = true
    const resultado = await probarConexionLan(claveLan, host, puerto)
    runInAction(() => {
      this.probando = false
      this.resultadoPrueba = resultado
    })
  }

  /** Without one, what is done here stays on this device. */
  get conCuenta(): boolean {
    return Boolean(buscarOpcional('EstadoSesion')?.token)
  }

  async sincronizar() {
    const monitor = buscar('MonitorConexion')
    this.sincronizando = true
    // Between two of its looks the line may have come back.
    if (await monitor.comprobar()) await sincronizarAhora({ forzar: true }).catch(() => {})
    runInAction(() => {
      this.sincronizando = false
    })
    const quedan = loQueQueda(monitor)
    if (!monitor.enLinea)
      this.decir(
        'Sin conexión con la nube por ahora; las operaciones quedan seguras en local para subir después.',
        'aviso',
      )
    else if (quedan || monitor.estado === 'error')
      this.decir(`${quedan || 'No se pudo sincronizar todo'}. En «Sincronización» ves por qué.`, 'aviso')
    else
      this.decir(
        'Sincronización con la nube completada. Tus ventas locales y de la web conviven con su origen.',
      )
  }

  async guardar(): Promise<boolean> {
    const config = this.leerFormulario()
    const falla = validarConfigRed(config)
    if (falla) {
      this.decir(falla, 'error')
      return false
    }
    this.guardando = true
    this.config = config
    // What was left empty has got its usual value: he sees what this device is called now.
    this.campos = { ...this.campos, nombre: config.nombreEquipo, puerto: String(config.puerto) }
    try {
      const red = buscar('ServicioRedLocal')
      // Without an account the server's word is all that they have, also where it only took the place of another one.
      if (config.modo === 'servidorLocal' && red.config.modo !== config.modo)
        await this.avalarLoVigente(negocioDeAqui() !== '')
      await red.guardar(config)
      runInAction(() => {
        this.vigente = this.elegido
      })
      const servidor = buscar('ServidorLocalLan')
      const sirve = config.modo === 'servidorLocal' && this.puedeSerServidor
      if (!sirve) await servidor.detener()
      else if (!(await servidor.iniciar())) {
        const motivo = servidor.ultimoError
        this.decir(
          `Configuración guardada, pero ${motivo.charAt(0).toLowerCase()}${motivo.slice(1)}`,
          'error',
        )
        return false
      }
      // A station that finds no server would go on by itself, and nobody would know.
      if (config.modo === 'estacionLan') await this.probar()
      const { ok = true, mensaje = '' } = (config.modo === 'estacionLan' && this.resultadoPrueba) || {}
      if (ok) this.decir(guardado(config))
      else this.decir(`Configuración guardada, pero sin servidor: ${mensaje.split('\n')[0]}`, 'error')
      return true
    } finally {
      runInAction(() => {
        this.guardando = false
      })
    }
  }
}

function guardado({ modo, hostServidor, puerto }: ConfigRedLocal): string {
  if (modo === 'estacionLan')
    return `Guardado: estación conectada al Servidor Local (${hostServidor}:${puerto}).`
  return modo === 'servidorLocal'
    ? `Guardado: esta PC Windows opera como Servidor Local LAN en el puerto ${puerto}.`
    : 'Guardado: conectado directo a internet (nube).'
}
