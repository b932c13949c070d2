/*
 * Shows the transfers already made, prints a sheet for counting one, and notes down when fewer
 * goods arrived than were sent. `verTraspasos` loads them and lets one be chosen, `verLineas`
 * shows what was in it, and from there the way leads either to the PDF of `hojaTraspaso` or to
 * `llegaronMenos`. The latter puts all its questions first and calls `corregirLlegada` last, so
 * going back at any of them leaves the accounts as they were. Names and codes come from
 * `articuloDe` throughout, so screen, search and paper agree.
 */
import type { Articulo } from '#business/article/Articulo'
import { nombreConVariante } from '#business/article/VarianteProducto'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { pedirSeries } from '#business/goods/pedirSeries'
import { reporteDeLista } from '#business/paper/reporteDeLista'
import { redondear3 } from '#data/database/valores'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { codigoDeArticulo } from '#features/autoparts/nombreConClave'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { generarPdfYAbrir } from '#features/documents/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, elegirOpcion, ingresarTexto } from '#ui/dialogs/dialogos'
import { intentar } from '#ui/dialogs/intentar'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCantidad, formatearFechaHora } from '#ui/text/formato'
import { leerCantidadArticulo } from '../cantidadArticulo'
import { pedirAjuste } from '../permisoAjuste'
import {
  corregirLlegada,
  type LineaTraspaso,
  leerTraspasos,
  llegaronDe,
  type TraspasoHecho,
} from './traspasosHechos'

/**
 * The note already holds folio and destination, so only the origin is added: "#1230-3201 a Norte"
 * becomes "#1230-3201 a Norte, de " and the name of the branch it left.
 */
const titulo = ({ nota, idSucursal }: TraspasoHecho) => `${nota}, de ${lugarDe(idSucursal)}`

/** What it is called, its size included, and its code: that on its label where it has no other. */
const articuloDe = ({ articulo: uuid, variante: talla }: LineaTraspaso) => {
  const articulo = buscar('ListaArticulos').porUuid(uuid)
  // The list of variants is touched only for lines that have one; `verTraspasos` likewise waits
  // for that list only where its module is in use.
  const variante = talla ? obtenerListaVariantes().porUuid(talla) : undefined
  // The codes are joined with `||`, so an empty text falls through to the next one just as a
  // missing one does. A product that is gone still gets a row, with a name in its place and an
  // empty code unless its variant has one.
  return {
    nombre: nombreConVariante(articulo?.nombre ?? 'Artículo eliminado', variante),
    sku:
      variante?.sku ||
      variante?.codigoBarras ||
      (articulo ? codigoDeArticulo(articulo) || articulo.codigoBarras : ''),
  }
}

/** Goes along with the goods: whoever receives them writes down what he counts. */
export const hojaTraspaso = (traspaso: TraspasoHecho) => ({
  ...reporteDeLista(
    traspaso.lineas
      .map(linea => ({ ...articuloDe(linea), cantidad: linea.cantidad, recibido: '' }))
      .sort((una, otra) => una.nombre.localeCompare(otra.nombre, 'es')),
    {
      titulo: 'Traspaso',
      columnas: [
        { clave: 'nombre', etiqueta: 'Artículo', ancho: 3 },
        { clave: 'sku', etiqueta: 'SKU', ancho: 1.2 },
        { clave: 'cantidad', etiqueta: 'Enviado', formato: 'cantidad', suma: true },
        { clave: 'recibido', etiqueta: 'Recibido' },
      ],
    },
  ),
  subtitulo: titulo(traspaso),
  encabezados: [fechaYQuien(traspaso)],
})

/**
 * A missing date or an empty user is dropped before joining, so no separator is left hanging.
 */
const fechaYQuien = ({ fecha, usuario }: TraspasoHecho) =>
  [fecha && formatearFechaHora(fecha), usuario].filter(Boolean).join(' · ')

/**
 * Serves both as the rows of `verLineas` and as the `dibujar` of the picker in `llegaronMenos`.
 * The key is the id of the line, since one product can stand in several lines with different
 * variants.
 */
const fila = (linea: LineaTraspaso) => {
  const { nombre, sku } = articuloDe(linea)
  return (
    <FilaLista
      key={linea.id}
      completa
      icono="inventory_2_outlined"
      titulo={nombre}
      datos={[sku]}
      cifra={formatearCantidad(linea.cantidad)}
    />
  )
}

/** The numbers of those that didn't arrive, where their goods have some; nothing where somebody went back. */
async function pedirFaltantes(
  { destino }: TraspasoHecho,
  { nombre, codigoBarras, idUuid, controlaSerie }: Articulo,
  faltan: number,
): Promise<readonly string[] | undefined> {
  // An empty list means that no numbers are needed, while `undefined` means that somebody went
  // back. The caller stops on `!series`, which lets `[]` through.
  if (!controlaSerie) return []
  const lista = obtenerSeries()
  await lista.carga
  // Only numbers that the list places at the destination may be named as missing. They are kept in
  // capitals and `has` compares exactly, so a number must be handed to `revisar` in capitals to be
  // found.
  const enviadas = new Set(lista.enSucursal({ idUuid }, destino).map(({ serie }) => serie.toUpperCase()))
  return pedirSeries({ nombre: `${nombre} que no llegaron`, codigoBarras }, faltan, {
    revisar: serie => (enviadas.has(serie) ? undefined : `${serie} no se envió a ${lugarDe(destino)}`),
  })
}

/** Whoever counts what has arrived corrects it here. */
async function llegaronMenos(traspaso: TraspasoHecho) {
  const { lineas } = traspaso
  // A single line needs no question. With no lines at all `lineas[0]` is `undefined`, and the
  // check of the product below ends it.
  const linea =
    lineas.length < 2
      ? lineas[0]
      : await elegirRegistro({
          titulo: '¿De qué artículo llegaron menos?',
          lista: new ListaFiltrada<LineaTraspaso>({
            fuente: () => lineas,
            clave: ({ id }) => id,
            texto: suya => Object.values(articuloDe(suya)),
          }),
          nombre: suya => articuloDe(suya).nombre,
          dibujar: fila,
        })
  // Without its product the quantity can't be read nor the correction made, so a deleted one ends
  // here, as does a picker closed without a choice.
  const articulo = linea && buscar('ListaArticulos').porUuid(linea.articulo)
  if (!articulo) return
  const { nombre } = articuloDe(linea)
  const leer = (escrito: string) => leerCantidadArticulo(escrito, articulo)
  // What counts is the last number noted, not the number sent. With 10 sent and 8 already noted as
  // arrived, typing 5 makes 3 missing: the first 2 have been booked before.
  const dichas = await llegaronDe(traspaso, linea)
  const yaFaltan = dichas < linea.cantidad
  const escrito = await ingresarTexto({
    titulo: `¿Cuántas llegaron de ${nombre}?`,
    etiqueta: `De ${formatearCantidad(linea.cantidad)} enviadas${yaFaltan ? `; ya se anotó que llegaron ${formatearCantidad(dichas)}` : ''}`,
    tipo: 'decimal',
    guardar: 'Seguir',
    // Text that can't be read counts as `dichas`, which is not less than itself, so it is refused
    // with the same message as a number too high. `undefined` means that the text is accepted.
    validar: texto =>
      (leer(texto) ?? dichas) < dichas
        ? undefined
        : `Escribe una cantidad menor que la ${yaFaltan ? 'anotada' : 'enviada'}`,
  })
  if (escrito === undefined) return
  // The `!` relies on the check above: text that `leer` can't read never passes it.
  const llegaron = leer(escrito)!
  const faltan = redondear3(dichas - llegaron)
  const perdidas = await elegirOpcion(`¿Qué pasó con las que faltan (${formatearCantidad(faltan)})?`, [
    { valor: false, etiqueta: `Siguen en ${lugarDe(traspaso.idSucursal)}`, icono: 'undo' },
    { valor: true, etiqueta: 'Se perdieron: son merma', icono: 'delete_sweep_outlined' },
  ])
  // Compared with `undefined` because `false` is a real answer: the goods are still at the origin.
  if (perdidas === undefined) return
  const series = await pedirFaltantes(traspaso, { ...articulo, nombre }, faltan)
  if (!series) return
  const permiso = perdidas
    ? await pedirAjuste([`Se perdieron ${formatearCantidad(faltan)} de ${nombre}`])
    : undefined
  // A refused permit must stop here. `corregirLlegada` tells a loss by the permit alone, so going
  // on without one would book the lost goods as returned to the origin.
  if (perdidas && !permiso) return
  // Takes the total that arrived, not the difference. It reads the noted number again in its own
  // turn and throws if somebody has meanwhile noted as few or fewer.
  await corregirLlegada(traspaso, linea, llegaron, { perdidas: permiso, series })
  avisarHecho(`Llegaron ${formatearCantidad(llegaron)} de ${nombre}`, 'Traspasos')
}

/**
 * "Llegaron menos" is offered only where a destination was found: the correction takes the goods
 * out of that branch, so without one there is nowhere to book it.
 */
const verLineas = (traspaso: TraspasoHecho) =>
  abrirDialogo<void>(cerrar => (
    <MarcoDialogo
      titulo={`Traspaso ${titulo(traspaso)}`}
      subtitulo={fechaYQuien(traspaso)}
      icono="swap_horiz"
      cerrar={() => cerrar()}
      cancelar="Cerrar"
      seLee
      otras={
        traspaso.destino
          ? [
              {
                etiqueta: 'Llegaron menos',
                icono: 'rule',
                alPresionar: () => {
                  // Closes the list before the questions begin; the figures it shows are those
                  // sent, which a correction doesn't change.
                  cerrar()
                  void intentar(llegaronMenos, traspaso)
                },
              },
            ]
          : []
      }
      principal={{
        etiqueta: 'Hoja para imprimir',
        alPresionar: () => generarPdfYAbrir(hojaTraspaso(traspaso)),
      }}
    >
      {traspaso.lineas.map(fila)}
    </MarcoDialogo>
  ))

/** What was sent, and what was in it: whoever receives it counts it again. */
export async function verTraspasos(): Promise<void> {
  // Until then each of their products looks like one that was deleted.
  const [hechos] = await Promise.all([
    leerTraspasos(),
    buscar('ListaArticulos').carga,
    moduloEnUso('variantes') && obtenerListaVariantes().carga,
  ])
  if (!hechos.length) return mostrarAviso('Traspasos', 'Aún no hay traspasos.')
  const elegido = await elegirOpcion(
    'Traspasos hechos',
    hechos.map(traspaso => ({
      valor: traspaso,
      etiqueta: titulo(traspaso),
      icono: 'swap_horiz',
      detalle: [
        traspaso.fecha && formatearFechaHora(traspaso.fecha),
        contar(traspaso.lineas.length, ['artículo', 'artículos']),
      ]
        .filter(Boolean)
        .join(' · '),
    })),
  )
  if (elegido) await verLineas(elegido)
}
