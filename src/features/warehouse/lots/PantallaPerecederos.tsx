/*
 * Shows the perishable batches coloured by freshness and offers four things to do with each:
 * spoilage, last day, grade and sorting out. An action asks through a dialog, passes the answer to
 * the function that changes the batch and then says that it is done. The page doesn't refresh
 * anything itself, because its rows follow the lists of batches and products. Spoilage also needs
 * a permit, which is obtained before any amount is asked for.
 */
import { observer } from 'mobx-react-lite'
import type { ComponentProps } from 'react'
import { sePesa } from '#business/article/Articulo'
import { enSuUnidad } from '#business/article/enSuUnidad'
import { caducidadDe, FRESCURAS, type SemaforoFrescura } from '#business/goods/frescura'
import { mensajeDeError } from '#data/cloud/errores'
import { redondear3 } from '#data/database/valores'
import { pesarArticulo } from '#features/devices/puertas'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { abrirDialogo, elegirFecha } from '#ui/dialogs/dialogos'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { fechaCorta, formatearCantidad } from '#ui/text/formato'
import { pedirAjuste } from '../permisoAjuste'
import { ControladorPerecederos, type LotePerecedero } from './ControladorPerecederos'
import {
  CALIDADES,
  cambiarCaducidadLote,
  cambiarCalidadLote,
  reclasificarLote,
  registrarMermaLote,
} from './cambiosLotes'
import { DialogoLote, type RespuestaLote } from './DialogoLote'

/**
 * One entry for each freshness colour, since the row looks its own up here.
 */
const COLOR = { rojo: '#c62828', amarillo: '#f9a825', verde: '#2e7d32' }

/** Asks, does it, and says so; what can't be done is told in its own words. */
async function preguntar(
  pregunta: Omit<ComponentProps<typeof DialogoLote>, 'cerrar'>,
  hacer: (respuesta: RespuestaLote) => Promise<void>,
  hecho: string,
) {
  const respuesta = await abrirDialogo<RespuestaLote>(
    cerrar => <DialogoLote {...pregunta} cerrar={cerrar} />,
    'lote',
  )
  // A cancelled dialog resolves without an answer, and then nothing is changed or announced.
  if (respuesta) await cambiarLote(() => hacer(respuesta), hecho)
}

/**
 * Tells by its result whether the change went through, so that a caller such as the weighing
 * dialog can know. Errors end here as a notice and aren't thrown further.
 */
async function cambiarLote(hacer: () => Promise<void>, hecho: string): Promise<boolean> {
  try {
    await hacer()
    // Comes after the wait, so success is announced only once the change has been made.
    avisarHecho(hecho)
    return true
  } catch (error) {
    await avisoError(mensajeDeError(error), { error })
    return false
  }
}

/** How much of the batch there is to take. */
const cuantas = (fila: LotePerecedero) => ({
  hasta: redondear3(fila.lote.existencia),
  articulo: fila.articulo,
})

async function merma(fila: LotePerecedero) {
  const { lote, articulo, nombre } = fila
  // Asked before the amount, so that nobody weighs or types anything for a loss he may not record.
  // The permit is then handed on to registrarMermaLote, which requires one.
  const permiso = await pedirAjuste([`Merma de ${nombre}`])
  if (!permiso) return
  // Goods that aren't weighed get the dialog with a typed amount; the rest go on to the weighing
  // dialog below. Both end in the same change.
  if (!sePesa(articulo))
    return preguntar(
      { titulo: `Merma de ${nombre}`, aceptar: 'Guardar merma', kilos: '', ...cuantas(fila) },
      ({ kilos }) => registrarMermaLote(lote, articulo, kilos, permiso),
      'Merma registrada',
    )
  // The callback returns the true or false of cambiarLote instead of throwing when the change
  // fails.
  await pesarArticulo(
    { titulo: `Merma de ${nombre}`, aceptar: 'Guardar merma', hasta: cuantas(fila).hasta },
    kilos => cambiarLote(() => registrarMermaLote(lote, articulo, kilos, permiso), 'Merma registrada'),
  )
}

const calidad = (fila: LotePerecedero) => {
  const { lote, nombre } = fila
  // The grade may come from the product, where it is free text: "Segunda" matches "segunda" once
  // in lower case, and a text that is none of the four grades starts the dialog at "primera".
  const suya = fila.calidad.toLowerCase()
  // No kilos are passed, so the dialog asks just for the grade, and the 0 it answers as kilos is
  // ignored.
  return preguntar(
    {
      ...cuantas(fila),
      titulo: `Calidad de ${nombre}`,
      aceptar: 'Guardar',
      calidad: CALIDADES.find(una => una === suya) ?? 'primera',
    },
    respuesta => cambiarCalidadLote(lote, respuesta.calidad),
    'Calidad actualizada',
  )
}

async function caducidad({ lote, articulo, nombre }: LotePerecedero) {
  // Opens on the last day as it is known now, which may be worked out from the shelf life; with
  // neither a date nor a shelf life there is no initial day.
  const dia = await elegirFecha({
    titulo: `Caducidad de ${nombre}`,
    inicial: caducidadDe(lote, articulo.vidaUtilDias),
  })
  // Closing the picker without a day leaves the batch as it was.
  if (!dia) return
  await cambiarCaducidadLote(lote, dia)
  avisarHecho('Caducidad actualizada')
}

/**
 * Both fields are asked for: the amount starts as the whole batch and the grade as "segunda". No
 * permit is needed, as the stock of the product doesn't change.
 */
const reclasificar = (fila: LotePerecedero) => {
  const { lote, articulo, nombre } = fila
  return preguntar(
    {
      ...cuantas(fila),
      titulo: `Reclasificar ${nombre}`,
      aceptar: 'Reclasificar',
      calidad: 'segunda',
      kilos: formatearCantidad(lote.existencia),
    },
    respuesta => reclasificarLote(lote, articulo, respuesta.calidad, respuesta.kilos),
    'Lote reclasificado',
  )
}

/**
 * Ties the freshness of a row to its label and tone, and keeps the actions in one place, so that
 * opening a row and its menu offer the same ones.
 */
const estados = new EstadosRegistro<LotePerecedero, SemaforoFrescura>({
  de: ({ frescura }) => frescura,
  titulo: 'Perecederos',
  estados: {
    rojo: { etiqueta: FRESCURAS.rojo, tono: 'error' },
    amarillo: { etiqueta: FRESCURAS.amarillo, tono: 'aviso' },
    verde: { etiqueta: FRESCURAS.verde, tono: 'exito' },
  },
  acciones: [
    { icono: 'delete_sweep_outlined', etiqueta: 'Merma', hacer: merma },
    { icono: 'event_outlined', etiqueta: 'Caducidad', hacer: caducidad },
    { icono: 'grade_outlined', etiqueta: 'Calidad', hacer: calidad },
    { icono: 'call_split', etiqueta: 'Reclasificar', hacer: reclasificar },
  ],
})

/** Its last day first: a phone shows no more. */
function datosDe({ lote, articulo, calidad }: LotePerecedero) {
  // Undefined when the batch has no date and its product no shelf life; the first entry is then
  // undefined instead of a text.
  const caduca = caducidadDe(lote, articulo.vidaUtilDias)
  return [caduca && `Caduca ${fechaCorta(caduca)}`, calidad, `Entró ${fechaCorta(lote.fechaEntrada)}`]
}

/**
 * Gives a list of one or none, so that it can be spread among the page's actions and a place that
 * isn't offered to this user leaves no gap.
 */
const ir = (ruta: string, icono: string, etiqueta: string) =>
  seLeOfrece(ruta) ? [{ icono, etiqueta, alPresionar: () => abrirRuta(ruta) }] : []

/** What doesn't keep: how fresh it is, and what to do with it. */
export default observer(function PantallaPerecederos() {
  const { lista } = useControlador('ControladorPerecederos', () => new ControladorPerecederos())
  return (
    <PaginaLista
      lista={lista}
      titulo="Perecederos"
      icono="eco_outlined"
      registros={['lote', 'lotes']}
      pista="Buscar por artículo o calidad"
      acciones={[
        ...ir('/almacen/traspasos', 'swap_horiz', 'Traspasos'),
        ...ir('/almacen/conteos', 'fact_check_outlined', 'Conteo'),
      ]}
      nombre={({ nombre }) => nombre}
      alAbrir={fila => void estados.elegirAccion(fila.nombre, fila, datosDe(fila))}
      dibujar={fila => (
        <FilaLista
          icono="eco_outlined"
          color={COLOR[fila.frescura]}
          titulo={fila.nombre}
          datos={datosDe(fila)}
          cifra={enSuUnidad(fila.lote.existencia, fila.articulo)}
          {...estados.fila(fila)}
          menu={estados.acciones(fila)}
        />
      )}
      vacio={{
        icono: 'eco_outlined',
        titulo: 'Sin lotes',
        mensaje:
          'Semáforo de frescura, rematar hoy, merma y calidad de los lotes. Cada ingreso de un artículo perecedero hace uno.',
      }}
    />
  )
})
