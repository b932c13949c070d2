import { reaction, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { plataforma } from '#platform/Plataforma'
import { CLAVE_RECUPERADAS } from '#platform/PreferenciasSqlite'
import { buscar, buscarOpcional } from '#registry'
import {
  avisoAdvertencia,
  avisoError,
  avisoExito,
  enVezDeAviso,
  mostrarBannerAviso,
} from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { fechaCorta } from '#ui/text/formato'
import { explicarRecuperacion, recuperarDatos } from './recuperarDatos'
import { anotarTienda } from './tiendaPerdida'

const MS_ENTRE_RECORDATORIOS = 600_000
const CLAVE_SIN_GARANTIA = 'datos.sin_garantia_dicha_ms'
const MS_ENTRE_CONSEJOS = 7 * 86_400_000
/** A browser that has no answer of its own by then is asking the user. */
const MS_SIN_PREGUNTAR = 600

/** Tells the user when something is wrong with the data of this device, and what he can do. */
export function cuidarDatos(): void {
  const copias = buscar('CopiasDiarias')
  reaction(
    () => copias.danada,
    danada => danada && void ofrecerReparar(),
    { fireImmediately: true },
  )
  reaction(
    () => copias.sinEspacio,
    sinEspacio =>
      sinEspacio &&
      void avisarSinEspacio(
        'Aviso',
        () =>
          'Queda poco espacio en el disco: no se pudo guardar la copia de hoy de tus datos. Libera espacio.',
      ),
  )
  avisarPreferenciasRecuperadas()
  avisarSinGuardar()
  void pedirGarantia()
  if (!requiereAsistenteInicial()) void anotarTienda()
}

const porDecir = new Set<string>()
let turno: Promise<unknown> = Promise.resolve()

/**
 * One notice of a full disk after the other, and none twice: overnight they would pile up. What there is to say is asked when its
 * turn comes; by then there may be room again.
 */
async function avisarSinEspacio(titulo: string, decir: () => string | undefined, otros?: string) {
  if (porDecir.has(titulo)) return
  porDecir.add(titulo)
  const dicho = turno.then(() => {
    const mensaje = decir()
    return mensaje ? enVezDeAviso(otros ?? mensaje, () => decirSinEspacio(titulo, mensaje)) : false
  })
  turno = dicho
  const respaldar = await dicho
  porDecir.delete(titulo)
  if (respaldar) await (await import('./respaldoPortable')).crearRespaldoPortable()
}

/** A browser without room deletes all that its pages keep: this may be the last moment to take the shop's data to safety. */
async function decirSinEspacio(titulo: string, mensaje: string): Promise<boolean> {
  if (!plataforma().conservarDatos) {
    await avisoAdvertencia(mensaje, { titulo })
    return false
  }
  const aSalvo = buscarOpcional('EstadoSesion')?.token
    ? 'A salvo está solo lo que ya subió a la nube.'
    : 'Guarda un respaldo fuera de este equipo, o entra con una cuenta para que suban a la nube.'
  return confirmar(
    titulo,
    `${mensaje}\n\nSi sigue sin espacio, el navegador puede borrar TODOS los datos de tu tienda. ${aSalvo}`,
    { confirmar: 'Guardar un respaldo', cancelar: 'Ahora no', icono: 'sd_card_alert_outlined' },
  )
}

async function ofrecerReparar() {
  const si = await confirmar(
    'Una parte de tus datos está dañada',
    `Sigues viendo lo que se pudo leer, pero puede faltar algo. ${await explicarRecuperacion()}`,
    { confirmar: 'Reparar ahora', cancelar: 'Más tarde', icono: 'healing_rounded' },
  )
  if (!si) return
  try {
    const hecho = await recuperarDatos()
    runInAction(() => buscar('CopiasDiarias').reparada())
    await avisoExito(hecho, { titulo: 'Datos reparados' })
  } catch (error) {
    await avisoError(`No se pudieron reparar los datos. ${mensajeDeError(error, 'Inténtalo otra vez.')}`, {
      error,
    })
  }
}

function avisarPreferenciasRecuperadas() {
  const { preferencias } = plataforma()
  const dia = preferencias.leer(CLAVE_RECUPERADAS)
  if (dia === undefined) return
  const origen = dia ? `se tomaron de la copia del ${fechaCorta(String(dia))}` : 'empiezan de nuevo'
  void avisoAdvertencia(
    `Los ajustes de este equipo estaban dañados y ${origen}. Revisa impresoras, ventas abiertas y permisos.`,
  ).then(() => preferencias.quitar(CLAVE_RECUPERADAS))
}

/** Open tickets and settings are written all the time, and nobody waits for them: a failure would go unseen. */
function avisarSinGuardar() {
  const { falla } = plataforma().preferencias
  let recordatorio: ReturnType<typeof setInterval> | undefined
  const avisar = () =>
    void avisarSinEspacio(
      'No se está guardando',
      () =>
        falla.valor &&
        `${falla.valor} Mientras tanto, las ventas abiertas y los ajustes no se guardan: si se apaga el equipo, se pierden.`,
      falla.valor,
    )
  const mirar = () => {
    clearInterval(recordatorio)
    if (falla.valor) {
      avisar()
      recordatorio = setInterval(avisar, MS_ENTRE_RECORDATORIOS)
    } else if (recordatorio) {
      recordatorio = undefined
      mostrarBannerAviso({ titulo: 'Listo', mensaje: 'Ya se guarda todo otra vez.', tono: 'exito' })
    }
  }
  falla.alCambiar(mirar)
  if (falla.valor) mirar()
}

/** A browser without much room may delete what pages keep, unless it has promised not to: installed, it does so. */
async function pedirGarantia() {
  const { preferencias, conservarDatos, instalarAntes } = plataforma()
  if (!conservarDatos) return
  const aconsejar = (mensaje: string) =>
    mostrarBannerAviso({ titulo: 'Cuida tus datos', mensaje, tono: 'aviso', segundos: 12 })
  const pregunta = setTimeout(
    () => aconsejar('El navegador pregunta si los conserva aquí. Elige "Permitir".'),
    MS_SIN_PREGUNTAR,
  )
  const seguros = await conservarDatos().finally(() => clearTimeout(pregunta))
  if (seguros) return
  // On the first day there is nothing to lose yet, and the welcome lies under it.
  if (requiereAsistenteInicial()) return
  const dicho = Number(preferencias.leer(CLAVE_SIN_GARANTIA) ?? 0)
  if (Math.abs(Date.now() - dicho) < MS_ENTRE_CONSEJOS) return
  await preferencias.guardar(CLAVE_SIN_GARANTIA, Date.now())
  aconsejar(
    instalarAntes
      ? 'El iPhone los borra si dejas de abrir esta página. Exporta un respaldo, agrega Tiendora a inicio y restáuralo ahí.'
      : 'El navegador podría borrarlos si le falta espacio. Instala Tiendora desde su menú, o guarda un respaldo seguido.',
  )
}
