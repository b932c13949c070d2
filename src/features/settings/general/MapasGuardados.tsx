/*
 * Shows how much room the stored map tiles take and lets the user download, update or empty them.
 * A DescargaMapas object from the registry holds the texts and does the work, and the component
 * only observes it. Downloading passes several checks before it starts, reports its progress
 * through one text, and ends by measuring the storage again.
 */
import { makeAutoObservable, runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { almacenTeselas, MAXIMO_MAPAS } from '#data/maps/AlmacenTeselas'
import { descargarZona, estaIncompleta, vaciarMapas, zonaGuardada } from '#data/maps/zonaMapas'
import { plataforma } from '#platform/Plataforma'
import { obtener } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { obtenerUbicacionActual } from '#ui/maps/obtenerUbicacionActual'
import { fechaCorta, formatearHora } from '#ui/text/formato'
import { FilaOpcion } from '../FilaOpcion'

/**
 * Gives the registry key its type, so that obtener below returns a DescargaMapas.
 */
declare module '#registry' {
  interface Servicios {
    DescargaMapas: DescargaMapas
  }
}

const MB = 1024 * 1024

/** A zone takes minutes: it goes on while its user works elsewhere, and he finds it here again. */
class DescargaMapas {
  tamano = ''
  zona = ''
  /**
   * Serves as the busy flag too: any text means that a download is running, and the empty string
   * means that none is.
   */
  progreso = ''

  constructor() {
    // autoBind matters because the rows receive medir and vaciar as bare functions, which would
    // otherwise lose their "this".
    makeAutoObservable(this, {}, { autoBind: true })
  }

  async medir() {
    const bytes = await almacenTeselas().tamano()
    const zona = zonaGuardada()
    // Code after an await is no longer part of the MobX action, so these writes need one of their
    // own. For example, 1572864 bytes are shown as "1.5 MB".
    runInAction(() => {
      this.tamano = `${(bytes / MB).toFixed(1)} MB / ${MAXIMO_MAPAS / MB} MB máx.`
      this.zona = zona
        ? `Zona ${Math.round(zona.radioKm)} km · z${zona.minZ}–${zona.maxZ} · ${fechaCorta(zona.fecha)} ${formatearHora(zona.fecha)}${estaIncompleta(zona) ? ' · incompleta' : ''}`
        : 'Sin zona descargada aún'
    })
  }

  /**
   * With otraVez it works on the saved zone again, and without it on a new zone around the current
   * position. The checks that cost nothing come first, and the question about mobile data comes
   * last.
   */
  async descargar({ otraVez = false } = {}) {
    if (this.progreso) return
    const guardada = otraVez ? zonaGuardada() : undefined
    if (otraVez && !guardada) return mostrarAviso('Mapas', 'No hay zona guardada para actualizar')
    // An empty list of networks counts as offline too, since every() is true for it.
    if (plataforma().red.tipos.every(tipo => tipo === 'ninguna'))
      return mostrarAviso('Mapas', 'Sin internet no se pueden descargar mapas.')
    if (!(await this.aceptaDatos())) return
    this.decir('Preparando…')
    try {
      const centro = guardada ?? (await obtenerUbicacionActual())
      const resultado = await descargarZona(centro, {
        zona: guardada,
        avanzar: (hechas, total) => this.decir(`${hechas} / ${total} partes`),
      })
      // Without a result there is nothing to announce, but the finally block still runs.
      if (!resultado) return
      const { nuevas, yaEstaban, errores, sinEspacio } = resultado
      const limite = sinEspacio ? ' (detenido: límite de almacenamiento)' : ''
      mostrarAviso('Mapas', `Listo: ${nuevas} nuevos, ${yaEstaban} ya en caché, ${errores} errores${limite}`)
    } finally {
      // Must happen after a failure as well: with text left in progreso, the check at the top
      // would turn down every later download.
      this.decir('')
      await this.medir()
    }
  }

  async vaciar() {
    await vaciarMapas()
    await this.medir()
    mostrarAviso('Mapas', 'Mapas guardados borrados')
  }

  /**
   * A method of its own so that each progress report, which arrives after an await, is still a
   * MobX action.
   */
  private decir(progreso: string) {
    this.progreso = progreso
  }

  private async aceptaDatos(): Promise<boolean> {
    const { tipos } = plataforma().red
    // Asks only when mobile data is the sole way out: ['movil'] leads to the question, while
    // ['movil', 'wifi'] goes ahead without it.
    if (!tipos.includes('movil') || tipos.some(tipo => tipo === 'wifi' || tipo === 'ethernet')) return true
    return confirmar(
      'Usar datos móviles',
      'No hay Wi‑Fi. La descarga de mapas puede consumir varios MB. ¿Continuar con datos móviles?',
      { confirmar: 'Descargar' },
    )
  }
}

/** The streets that this device has without a network. */
export const MapasGuardados = observer(() => {
  const mapas = obtener('DescargaMapas', () => new DescargaMapas())
  useEffect(() => void mapas.medir(), [mapas])
  const descargando = mapas.progreso !== ''
  // Both calls of descargar are wrapped in functions, so that nothing a row might pass to its
  // handler is taken for the options.
  return (
    <>
      <FilaOpcion
        icono="sd_storage_outlined"
        titulo="Almacenamiento de mapas"
        detalle={`${mapas.tamano} · ${mapas.zona}`}
        fin="refresh"
        alPresionar={mapas.medir}
      />
      <FilaOpcion
        icono="download"
        titulo="Descargar zona (mi ubicación)"
        detalle={mapas.progreso || '≈25 km a la redonda. Con Wi‑Fi también se descarga sola al abrir la app.'}
        ocupada={descargando}
        alPresionar={() => mapas.descargar()}
      />
      <FilaOpcion
        icono="refresh"
        titulo="Actualizar zona guardada"
        detalle="Vuelve a bajar lo que falte de la última zona."
        ocupada={descargando}
        alPresionar={() => mapas.descargar({ otraVez: true })}
      />
      <FilaOpcion
        icono="delete_outlined"
        titulo="Vaciar caché de mapas"
        detalle="Se volverán a descargar al abrir un mapa o al bajar una zona."
        alPresionar={mapas.vaciar}
      />
    </>
  )
})
