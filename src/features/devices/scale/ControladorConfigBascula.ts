/*
 * Holds the scale's settings as form fields, tries them on the scale service and stores them on
 * request. `enCampos` spreads the stored settings into fields, and `deCampos` sends them back
 * through `leerConfigBascula`, so a trial and a save both work with values that its readers
 * accept. A trial changes the service but not the preferences; for that reason `alCerrar` has to
 * run when the page is left. Containers are gathered in the form and are stored along with the
 * rest.
 */
import { makeAutoObservable, observableRef, runInAction, toJS } from 'mobx'
import { leerCodigoBascula, leerConfigEtiqueta } from '#business/article/codigoBascula'
import { redondear3 } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import type { PuertoHallado } from '#platform/PuertoSerie'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Formulario } from '#ui/forms/Formulario'
import { formatearDinero } from '#ui/text/formato'
import {
  type ConfigBascula,
  conBascula,
  escribirConfigBascula,
  esHostBascula,
  leerConfigBascula,
  leerTara,
  TARAS_MAXIMAS,
} from './ConfigBascula'
import { obtenerServicioBascula } from './ServicioBascula'

const avisar = (mensaje: string) => mostrarAviso('Báscula', mensaje)

/** As the fields hold it. */
const enCampos = ({ etiqueta, puerto_tcp, ...config }: ConfigBascula) => ({
  ...config,
  puerto_tcp: String(puerto_tcp),
  activa: etiqueta.activa,
  prefijos: etiqueta.prefijos.join(', '),
  modo: etiqueta.modo,
  digitosPlu: etiqueta.digitosPlu,
})
/**
 * The port and the prefixes are text here, so that something half typed can stand in its field
 * until it is checked.
 */
type Campos = ReturnType<typeof enCampos>

/** The settings that the fields stand for. */
const deCampos = ({ activa, prefijos, modo, digitosPlu, ...config }: Campos): ConfigBascula =>
  leerConfigBascula({
    ...config,
    etiqueta: { activa, prefijos: prefijos.split(/[\s,;]+/), modo, digitos_plu: digitosPlu },
  })

/**
 * Takes digits alone, from 1 to 65535: an empty text, "80a" and "70000" all fail.
 */
const dejarLeer = (puerto: string) =>
  /^\d{1,5}$/.test(puerto) && Number(puerto) >= 1 && Number(puerto) <= 65535

/** Where a scale of the network can't be. The settings would take another port in the place of a wrong one. */
function fallaDeRed({ tipo, host, puerto_tcp }: Campos) {
  if (tipo !== 'red') return undefined
  // One field is named at a time, the host first; a wrong port shows once the host is right.
  const campo = esHostBascula(host) ? (dejarLeer(puerto_tcp) ? undefined : 'puerto_tcp') : 'host'
  return campo && ({ campo, mensaje: 'Revisa la IP y el puerto de la báscula.' } as const)
}

/** Sets up the scale of this device, and tries it before anything is stored. */
export class ControladorConfigBascula {
  readonly servicio = obtenerServicioBascula()
  readonly formulario = new Formulario(enCampos(leerConfigBascula(buscar('PreferenciasApp').configBascula)), {
    revisar: fallaDeRed,
    // A container that stands written there is meant to be kept, too.
    completar: async () => !(this.envase.trim() && this.kilosEnvase.trim()) || this.agregarEnvase(),
    // What is stored has passed the readers, so it can differ from what was typed: an empty
    // command is kept as "P".
    guardar: async datos => {
      const config = deCampos(datos)
      await buscar('PreferenciasApp').cambiar({ configBascula: escribirConfigBascula(config) })
      return config
    },
  })
  /** What the last search found. */
  hallados: readonly PuertoHallado[] = []
  probando = false
  codigoPrueba = ''
  envase = ''
  kilosEnvase = ''

  constructor() {
    // `hallados` is replaced as a whole and never changed inside, so watching the reference is
    // enough. `autoBind` lets the methods be handed over as handlers without losing `this`.
    makeAutoObservable(
      this,
      { servicio: false, formulario: false, hallados: observableRef },
      { autoBind: true },
    )
  }

  get datos() {
    return this.formulario.datos
  }

  /**
   * Ports found and the device chosen belong to the former kind of connection, so they go. The
   * serial port and the host stay in their fields.
   */
  elegirTipo(tipo: ConfigBascula['tipo']) {
    this.hallados = []
    Object.assign(this.datos, { tipo, dispositivo: '', nombre_dispositivo: '' })
  }

  async buscarBascula() {
    if (this.datos.tipo === 'ble') return this.elegirLe()
    const hallados = await plataforma().serie.listar()
    // After an `await` the action is over, so the change needs one of its own.
    runInAction(() => {
      this.hallados = hallados
    })
    if (hallados.length === 0)
      avisar('No hay puertos COM. Conecta el cable o empareja la báscula Bluetooth en este equipo.')
  }

  private async elegirLe() {
    try {
      // Ends quietly where the platform has no `ble` or nothing was chosen. Otherwise id and name
      // are set together, so the name shown is that of the device kept.
      const elegida = await plataforma().ble?.elegir([this.datos.ble_servicio])
      if (!elegida) return
      runInAction(() =>
        Object.assign(this.datos, { dispositivo: elegida.id, nombre_dispositivo: elegida.nombre }),
      )
    } catch (error) {
      avisar((error as Error).message)
    }
  }

  usar({ id }: PuertoHallado) {
    this.formulario.cambiar('puerto_serial', id)
  }

  /** Listens to the scale as the fields say. */
  probar() {
    if (this.probando) {
      this.servicio.detener()
      this.probando = false
      return
    }
    // Checked here as well as on saving: otherwise port "70000" would turn into 4001 and the trial
    // would go to a port nobody typed.
    const falla = fallaDeRed(this.datos)
    if (falla) return avisar(falla.mensaje)
    const config = deCampos(toJS(this.datos))
    // With "ninguna" or "manual" there is nothing to listen to, so this stays false and the next
    // press applies the fields again instead of stopping.
    this.probando = conBascula(config)
    this.servicio.aplicarConfiguracion(config)
  }

  escribirCodigo(codigo: string) {
    this.codigoPrueba = codigo
  }

  /** What a label would say at the till. */
  get resultadoEtiqueta(): string {
    const codigo = this.codigoPrueba.trim()
    if (!codigo) return ''
    const { activa, prefijos, modo, digitosPlu } = this.datos
    // Built from the fields and not from what is stored, so the answer changes with each setting
    // before it is saved.
    const etiqueta = { activa, prefijos: prefijos.split(/[\s,;]+/), modo, digitos_plu: digitosPlu }
    const leido = leerCodigoBascula(leerConfigEtiqueta(etiqueta), codigo)
    if (!leido) return 'No es etiqueta de báscula con esta configuración.'
    const { plu, peso, importe = 0 } = leido
    const valor = peso === undefined ? formatearDinero(importe) : `${peso.toFixed(3)} kg`
    // Leading zeros go, but the last digit stays: "00042" becomes "42" and "00000" becomes "0".
    return `PLU ${plu.replace(/^0+(?=\d)/, '')} · ${valor}`
  }

  tarar() {
    if (!this.servicio.tarar()) avisar('Pon el envase vacío y espera a que el peso esté estable.')
  }

  escribirEnvase(nombre: string) {
    this.envase = nombre
  }

  escribirKilos(kilos: string) {
    this.kilosEnvase = kilos
  }

  pesarEnvase() {
    const { lectura } = this.servicio
    // Only a settled weight above zero is taken, rounded to grams and written as text, as if it
    // had been typed: 0.35 becomes "0.350".
    if (lectura?.estable && lectura.pesoKg > 0) this.kilosEnvase = redondear3(lectura.pesoKg).toFixed(3)
    else avisar('Pon el envase vacío y espera a que el peso esté estable.')
  }

  /** False where it can't be kept, and the user reads why. */
  agregarEnvase(): boolean {
    const tara = leerTara({ nombre: this.envase, kilos: this.kilosEnvase })
    if (!tara) {
      avisar('Escribe el envase y su tara (más de 0 y hasta 100 kg).')
      return false
    }
    // A container of the same name is replaced, so it doesn't count towards the limit: with twelve
    // kept, one of them can still get another weight.
    const otras = this.datos.taras.filter(({ nombre }) => nombre !== tara.nombre)
    if (otras.length >= TARAS_MAXIMAS) {
      avisar(`Máximo ${TARAS_MAXIMAS} envases.`)
      return false
    }
    this.formulario.cambiar('taras', [...otras, tara])
    // Emptied only once it is kept; after a refusal the text stays there to be corrected.
    this.envase = ''
    this.kilosEnvase = ''
    return true
  }

  quitarEnvase(nombre: string) {
    this.formulario.cambiar(
      'taras',
      this.datos.taras.filter(tara => tara.nombre !== nombre),
    )
  }

  /** What was only tried is over. */
  alCerrar() {
    // The tare is taken off first, then the service goes back to the stored settings. This is
    // needed after a trial that was stopped, too, since stopping doesn't bring them back.
    this.servicio.quitarTara()
    this.servicio.seguirAjustes()
  }
}
