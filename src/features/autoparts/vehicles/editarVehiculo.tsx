/*
 * Adds or changes one vehicle of the shop's catalogue in a dialog. editarVehiculo opens the
 * dialog, which draws the form that nuevoFormularioVehiculo builds; that form checks the years,
 * looks for a vehicle that is the same, and saves. Whether a vehicle was passed in decides between
 * editing and adding, and with it what happens when a hidden twin turns up.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Par } from '#ui/fields/Par'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { obtenerRefacciones } from '../IndiceRefacciones'
import type { VehiculoCatalogo } from '../registrosRefacciones'
import { guardarVehiculo, mismoVehiculo } from './guardarVehiculo'
import { OPCIONES_SEGMENTO, SEGMENTOS, type Segmento, segmentoDe } from './segmentos'

/**
 * What the fields hold while somebody types. The years are strings here, so that they can be
 * incomplete, and become numbers when saved.
 */
interface Datos {
  segmento: Segmento
  marca: string
  modelo: string
  anioDesde: string
  anioHasta: string
  motor: string
  versionSubmodelo: string
}

/**
 * Both ends are included.
 */
const [PRIMERO, ULTIMO] = [1950, 2100]
/** Most parts are asked for cars of these. */
const ANIOS_USUALES = { anioDesde: 2016, anioHasta: 2026 }
/**
 * Also turns away what isn't a number, as every comparison with NaN is false, and a blank year,
 * which Number makes 0.
 */
const enRango = (anio: number) => anio >= PRIMERO && anio <= ULTIMO
/**
 * Rules for a text field: capitals, at most 80 characters, and a message that makes it compulsory.
 * Without a message it may stay blank.
 */
const texto = (obligatorio?: string) => ({
  etiqueta: '',
  mayusculas: 'todas' as const,
  maximo: 80,
  obligatorio,
})

/**
 * The form without its dialog, so that it can also be filled in and saved by code. It edits
 * `visto`, or begins a new vehicle from `nuevo`.
 */
export function nuevoFormularioVehiculo(
  visto: VehiculoCatalogo | undefined,
  nuevo: Partial<VehiculoCatalogo> = {},
) {
  const { vehiculos } = obtenerRefacciones()
  // What is known wins over the usual years: a search for "honda odyssey 2015" begins with 2015 to
  // 2015, not 2016 to 2026.
  const base = visto ?? vehiculos.nuevo({ ...ANIOS_USUALES, ...nuevo })
  const de: Formulario<Datos, VehiculoCatalogo> = new Formulario<Datos, VehiculoCatalogo>(
    {
      segmento: segmentoDe(base),
      marca: base.marca,
      modelo: base.modelo,
      anioDesde: String(base.anioDesde),
      anioHasta: String(base.anioHasta),
      motor: base.motor,
      versionSubmodelo: base.versionSubmodelo,
    },
    {
      campos: {
        marca: texto('Escribe la marca'),
        modelo: texto('Escribe el modelo'),
        motor: texto(),
        versionSubmodelo: texto(),
      },
      // The first year is checked before the last, as the comparison of the two needs it to be
      // valid. One fault is reported at a time; the same year twice is allowed.
      revisar({ anioDesde, anioHasta }) {
        const desde = Number(anioDesde)
        if (!enRango(desde)) return { campo: 'anioDesde', mensaje: `Un año de ${PRIMERO} a ${ULTIMO}` }
        if (anioHasta && !enRango(Number(anioHasta)))
          return { campo: 'anioHasta', mensaje: `Un año de ${PRIMERO} a ${ULTIMO}` }
        if (anioHasta && Number(anioHasta) < desde)
          return { campo: 'anioHasta', mensaje: 'No puede ser antes del primero' }
        return undefined
      },
      async guardar({ anioDesde, anioHasta, ...datos }) {
        // The search for the same vehicle below needs the whole catalogue, or a duplicate could
        // slip through.
        await vehiculos.carga
        // Starts from the record, so that its UUID and whatever the form doesn't show are kept.
        // Since it is saved as visible, editing a hidden vehicle also brings it back.
        const vehiculo = {
          ...base,
          ...datos,
          anioDesde: Number(anioDesde),
          // One year will do.
          anioHasta: Number(anioHasta || anioDesde),
          oculto: false,
        }
        // Three outcomes. A new vehicle with a hidden twin takes over the twin's UUID, with the
        // typed values laid over its record. A twin under another UUID is reported and nothing is
        // written. Without a twin, or where the vehicle has merely found itself, it is saved.
        const igual = mismoVehiculo(vehiculo)
        // A hidden one comes back as it was: parts may name it.
        if (igual?.oculto && !visto)
          return guardarVehiculo({ ...igual, ...vehiculo, idUuid: igual.idUuid }, igual)
        // An edited vehicle whose make, model, years and engine stayed the same finds its own
        // record; comparing UUIDs keeps that from being called a duplicate.
        if (igual && igual.idUuid !== vehiculo.idUuid) {
          const donde = igual.oculto ? 'entre los ocultos' : 'en tu catálogo'
          de.marcar({ campo: 'modelo', mensaje: `Ya está ${donde}, con estos años y este motor` })
          return undefined
        }
        // The record as it was goes along when editing; for a new vehicle it is undefined.
        return guardarVehiculo(vehiculo, visto)
      },
      alFallar: 'No se pudo guardar el vehículo',
    },
  )
  return de
}

interface PropsDialogo {
  vehiculo?: VehiculoCatalogo
  nuevo?: Partial<VehiculoCatalogo>
  /**
   * Called without a value where nothing was saved, which editarVehiculo answers as undefined.
   */
  cerrar: (guardado?: VehiculoCatalogo) => void
}

const DialogoVehiculo = observer(({ vehiculo, nuevo, cerrar }: PropsDialogo) => {
  const de = useControlador('FormularioVehiculo', () => nuevoFormularioVehiculo(vehiculo, nuevo))
  // Read from the form and not from the vehicle, so that title, icon and examples change as soon
  // as another segment is chosen.
  const { segmento } = de.datos
  const textos = SEGMENTOS[segmento]
  return (
    <DialogoFormulario
      de={de}
      titulo={vehiculo ? 'Editar vehículo' : textos.nuevo}
      icono={textos.icono}
      ancho={560}
      // The years stand there already: whoever presses Enter should still come by them.
      porPasos
      cerrar={cerrar}
    >
      <SelectorSegmentos
        etiqueta="Segmento"
        valor={segmento}
        // Whole: a pickup goes with the cars.
        opciones={OPCIONES_SEGMENTO.map(({ valor }) => ({ valor, etiqueta: SEGMENTOS[valor].etiqueta }))}
        alCambiar={valor => de.cambiar('segmento', valor)}
      />
      <Campo
        de={de}
        campo="marca"
        etiqueta={`Marca (ej. ${textos.marcas})`}
        mayusculas="todas"
        requerido
        autoFocus
      />
      <Campo
        de={de}
        campo="modelo"
        etiqueta={`Modelo (ej. ${textos.modelos})`}
        mayusculas="todas"
        requerido
      />
      <Par>
        <Campo de={de} campo="anioDesde" etiqueta="Año desde" tipo="entero" maximo={4} requerido />
        <Campo
          de={de}
          campo="anioHasta"
          etiqueta="Año hasta"
          tipo="entero"
          maximo={4}
          ayuda="Vacío: solo ese año"
        />
      </Par>
      <Campo de={de} campo="motor" etiqueta={textos.motor} mayusculas="todas" />
      <Campo de={de} campo="versionSubmodelo" etiqueta="Versión / submodelo (opcional)" mayusculas="todas" />
    </DialogoFormulario>
  )
})

/** Changes a vehicle of the shop's list, or adds one; `nuevo` is what is known of it already. */
export const editarVehiculo = (
  vehiculo?: VehiculoCatalogo,
  nuevo?: Partial<VehiculoCatalogo>,
): Promise<VehiculoCatalogo | undefined> =>
  abrirDialogo<VehiculoCatalogo>(
    cerrar => <DialogoVehiculo vehiculo={vehiculo} nuevo={nuevo} cerrar={cerrar} />,
    'vehiculo',
  )
