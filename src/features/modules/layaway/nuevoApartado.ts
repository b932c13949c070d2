/*
 * Builds the form for a new layaway together with the editor of its lines. The two lean on each
 * other: `renglones` reads and writes the lines held by `f`, and `f` asks `renglones` for faults
 * and the amount. Saving goes from `revisar` to `completar`, where sizes are chosen, and then to
 * `guardar`, which settles prices and asks about pieces already promised before it writes.
 */
import { acordarPrecios } from '#business/consent/bajarPrecio'
import { nombreVisible } from '#business/customer/textosCliente'
import { totalAcordado } from '#business/price/totalAcordado'
import { redondear2 } from '#data/database/valores'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { preciosDelCliente, preciosSabidos } from '#features/autoparts/preciosDelCliente'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import { lineasAcordadas, renglonesDeVenta } from '#features/catalogue/puertas'
import { permitePrometidas } from '#features/pos/guardias'
import { buscar } from '#registry'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { type Apartado, apartados, obtenerApartados } from './ListaApartados'

interface DatosApartado {
  cliente: string
  anticipo: string
  notas: string
  lineas: readonly Renglon[]
}

const PARTE_MINIMA = 0.2
/** Two customers would come for one dress. */
const OTRA_VEZ = { titulo: '¿Apartar lo apartado?', si: 'Apartar', aunqueFalte: true }

/**
 * The 0.009 forgives fractions of a cent: a fifth of 1000.01 is 200.002, and 200 is still
 * accepted, whereas 199.99 for 1000 is not. An unreadable amount counts as 0.
 */
function fallaDeAnticipo(texto: string, importe: number): Falla<DatosApartado> | undefined {
  const monto = leerDinero(texto) ?? 0
  if (monto + 0.009 < importe * PARTE_MINIMA)
    return { campo: 'anticipo', mensaje: 'Anticipo debe ser al menos 20 % del total' }
  return monto > importe + 0.009
    ? { campo: 'anticipo', mensaje: `Es más que el total: ${formatearDinero(importe)}` }
    : undefined
}

/** A layaway while somebody puts it together. */
export function nuevoApartado() {
  // These callbacks use `f`, which is declared further down, so none of them may run before it
  // exists.
  const renglones = renglonesDeVenta({
    leer: () => f.datos.lineas,
    poner: lineas => f.cambiar('lineas', lineas),
    precioDe: (...de) => preciosSabidos(f.datos.cliente)(...de),
  })
  const f: Formulario<DatosApartado, Apartado> = new Formulario<DatosApartado, Apartado>(
    { cliente: '', anticipo: '', notas: '', lineas: [] },
    {
      revisar({ cliente, anticipo, lineas }) {
        if (!cliente) return { campo: 'cliente', mensaje: 'Elige el cliente' }
        if (!lineas.length) return { campo: 'lineas', mensaje: 'Agrega lo que se aparta' }
        if (renglones.falla) return renglones.falla
        if (renglones.importe <= 0)
          return { campo: 'lineas', mensaje: 'Escribe cuánto cuesta lo que se aparta' }
        return fallaDeAnticipo(anticipo, renglones.importe)
      },
      async completar() {
        if (!(await renglones.completarVariantes())) return false
        // The size that was chosen may cost more, or less.
        f.marcar(fallaDeAnticipo(f.datos.anticipo, renglones.importe))
        return !f.falla
      },
      async guardar({ cliente, anticipo: texto, notas, lineas: escritas }, idUuid) {
        // Prices are fetched for the customer at saving time. If either question below is refused,
        // `undefined` goes back and nothing is written.
        const deHoy = await preciosDelCliente(cliente)
        const lineas = lineasAcordadas(renglones, escritas)
        if (!(await acordarPrecios(lineas, deHoy))) return undefined
        if (!(await permitePrometidas(lineas, OTRA_VEZ))) return undefined
        const total = totalAcordado(lineas)
        // The check lets a deposit exceed the total by a fraction of a cent; the stored one never
        // does.
        const anticipo = Math.min(total, redondear2(leerDinero(texto) ?? 0))
        const nombre = nombreVisible(buscar('ListaClientes').porUuid(cliente)!)
        // The first line carries the customer's name and the whole total without a product. The
        // goods follow with a total of 0, so that the sum isn't there twice.
        const primera = { nombre, total, articulo: '', variante: '', cantidad: 0, precio: 0 }
        return apartados.guardar(
          obtenerApartados().nuevo({
            idUuid,
            cliente,
            anticipo,
            total,
            notas,
            sucursal: idSucursalActual() ?? '',
            lineas: [primera, ...lineas.map(linea => ({ ...linea, total: 0 }))],
          }),
        )
      },
      alFallar: 'No se pudo guardar el apartado. Lo que escribiste sigue aquí.',
    },
  )
  return { f, renglones }
}
