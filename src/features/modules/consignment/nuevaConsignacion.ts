/*
 * Makes the form that opens a consignment, together with the lines of goods it holds. The lines
 * live in the form's own data: renglones reads and writes them there, while the form asks
 * renglones to complete them and to name their fault. On saving, the consignment, its new batches,
 * the goods movement, what the producer left before and his consignments settled elsewhere are
 * gathered into parts and handed to a single guardar call.
 */
import type { Articulo } from '#business/article/Articulo'
import { costoConsignado } from '#business/goods/costoConsignado'
import { type Consignacion, obtenerConsignaciones } from '#business/goods/ListaConsignaciones'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { moverMercancia } from '#business/goods/moverMercancia'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { unirPartes } from '#data/records/Registros'
import { Renglones } from '#features/catalogue/puertas'
import { completarRenglones, type RenglonMovido } from '#features/warehouse/completarRenglones'
import { buscar } from '#registry'
import { confirmar } from '#ui/dialogs/dialogos'
import { Formulario } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'
import { enConsignacion, liquidadaPorOtro, pagadosDe, restoDeProductor } from './cuentaDe'

/**
 * A line whose article was found, with the id of its batch already chosen.
 */
type Llegado = Omit<RenglonMovido, 'articulo'> & { readonly articulo: Articulo; readonly lote: string }

/** A batch for each line: what is sold of it is owed to its producer. */
const lotesDe = (llegan: readonly Llegado[], consignacion: Consignacion) =>
  llegan.map(({ articulo: { idUuid: articulo }, cantidad, lote, variante = '' }) =>
    obtenerLotes().cambio(
      obtenerLotes().nuevo({
        idUuid: lote,
        articulo,
        variante,
        cantidadEntrada: cantidad,
        idConsignacion: consignacion.idUuid,
        costoUnitario: costoConsignado({ articulo, variante }, consignacion) ?? 0,
      }),
    ),
  )

/** Whoever means to add his goods afterwards couldn't. */
const abrirVacia = () =>
  confirmar(
    '¿Abrirla sin mercancía?',
    'Lo que trae el productor se agrega aquí, antes de abrirla. Después solo se le ligan lotes que ya habían entrado.',
    { confirmar: 'Abrir sin mercancía', cancelar: 'Agregar mercancía' },
  )

/** What a producer brings, while it is noted. */
export function nuevaConsignacion(productor = '') {
  // f is declared further down. These functions touch it only when they are called, which has to
  // be after it was assigned.
  const renglones = new Renglones<RenglonMovido>({
    leer: () => f.datos.lineas,
    poner: lineas => f.cambiar('lineas', lineas),
    conVariantes: true,
    tallasEnTabla: true,
    conAltas: true,
  })
  const inicial = {
    proveedor: productor,
    folio: '',
    comision: '0',
    gastos: '0',
    nota: '',
    lineas: [] as readonly RenglonMovido[],
  }
  const f: Formulario<typeof inicial, Consignacion> = new Formulario<typeof inicial, Consignacion>(inicial, {
    campos: {
      proveedor: { obligatorio: 'Elige un productor' },
      folio: { etiqueta: 'Folio', obligatorio: 'El folio debe tener de 1 a 40 letras' },
      comision: {
        etiqueta: 'Comisión %',
        tipo: 'decimal',
        invalido: 'Escribe qué parte se queda la tienda, de 0 a 100',
      },
      gastos: { etiqueta: 'Gastos', tipo: 'dinero', invalido: 'Escribe cuánto se le descuenta, 0 o más' },
      nota: { etiqueta: 'Nota' },
    },
    // The first fault found is returned, and the faults of the lines come last. A commission of
    // 100 passes and 100.5 doesn't; text that can't be read counts as 0 here.
    revisar({ proveedor, folio, comision }) {
      if (!buscar('ListaProveedores').sigue(proveedor))
        return { campo: 'proveedor', mensaje: 'Elige un productor' }
      if (folio.length > 40) return { campo: 'folio', mensaje: 'El folio debe tener de 1 a 40 letras' }
      if ((leerDinero(comision) ?? 0) > 100)
        return { campo: 'comision', mensaje: 'La comisión no pasa de 100 %' }
      return renglones.falla
    },
    completar: () => completarRenglones(renglones),
    async guardar({ lineas, ...datos }, idUuid) {
      const lista = obtenerConsignaciones()
      // Both lists have to be in first. Otherwise a consignment saved by an earlier try wouldn't
      // be found, and its goods would be entered a second time.
      await Promise.all([lista.carga, obtenerLotes().carga])
      // The answer may have been lost on its way: his goods came once.
      const guardada = lista.porUuid(idUuid)
      if (guardada) return guardada
      // What he left before goes on here: nobody else would ever pay him for it.
      const { lotes: anteriores } = await restoDeProductor(datos.proveedor)
      // The question comes only when there are neither lines nor earlier batches. Declining marks
      // the lines and returns undefined, before a batch or a movement is made.
      if (!lineas.length && !anteriores.length && !(await abrirVacia()))
        return void f.marcar({ campo: 'lineas', mensaje: 'Busca o escanea lo que trae' })
      const comision = redondear2(leerDinero(datos.comision) ?? 0)
      const consignacion = lista.nuevo({
        ...datos,
        idUuid,
        comision,
        gastos: redondear2(leerDinero(datos.gastos) ?? 0),
        fecha: new Date(),
        nombreProveedor: buscar('ListaProveedores').porUuid(datos.proveedor)?.nombre ?? '',
      })
      // A line whose article isn't found drops out through the empty array. The batch id is made
      // here because lotesDe and moverMercancia must both name the same batch.
      const llegan = lineas.flatMap(renglon => {
        const articulo = renglones.articuloDe(renglon)
        return articulo ? { ...renglon, articulo, lote: nuevoUuid() } : []
      })
      const lotes = lotesDe(llegan, consignacion)
      const mercancia = await moverMercancia(
        llegan.map(({ articulo, cantidad, variante, lote, series }) => ({
          articulo: articulo.idUuid,
          cantidad,
          variante,
          lote,
          series,
        })),
        { documento: idUuid, motivo: 'CONSIGNACION', nota: `Consignación ${datos.folio}` },
      )
      // Earlier batches are changed, not entered again: they take no part in the goods movement,
      // since they are in stock already.
      const siguen = anteriores.map(lote => obtenerLotes().cambio(enConsignacion(lote, consignacion), lote))
      // From then on nobody could tell which of them another program had paid for.
      const pagadas = await Promise.all(
        lista.todos
          .filter(otra => otra.proveedor === datos.proveedor && liquidadaPorOtro(otra))
          .map(async otra => {
            // The batches already paid are written into the old consignment, dated by cambiada or,
            // where that is missing, by now.
            const [pagados, liquidada] = [await pagadosDe(otra), otra.cambiada ?? new Date()]
            return lista.cambio({ ...otra, lotes: pagados, liquidada }, otra)
          }),
      )
      const partes = [...lotes, ...siguen, ...pagadas, mercancia]
      // There is no earlier record to compare with, hence undefined; the joined parts go in with
      // the consignment.
      return lista.guardar(consignacion, undefined, unirPartes(partes))
    },
    alFallar: 'No se pudo abrir la consignación. Lo que escribiste sigue aquí.',
  })
  return { f, renglones }
}
