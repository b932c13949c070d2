/*
 * Builds the form in which an order for a part is noted, checks it and saves it. The fields hold
 * text until the save, where quantity, price and advance are turned into numbers, the price is
 * agreed and the order goes to encargos.guardar. ponerCliente changes the customer together with
 * the telephone, so screens should use it instead of changing that field directly.
 */
import { acordarPrecios } from '#business/consent/bajarPrecio'
import { telefonoConPais } from '#business/customer/telefono'
import { nombreVisible } from '#business/customer/textosCliente'
import { totalAcordado } from '#business/price/totalAcordado'
import { redondear2 } from '#data/database/valores'
import { preciosDelCliente } from '#features/autoparts/preciosDelCliente'
import { reglasRefaccionaria } from '#features/autoparts/reglasRefaccionaria'
import { buscar } from '#registry'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import { Formulario } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'
import { type Encargo, encargos, obtenerEncargos } from './ListaEncargos'

const DIA = 86_400_000
const FALTAN = 'Captura el cliente y la descripción de la pieza.'

/** What the shop asks for before it orders something. */
export const anticipoSugerido = (total: number, porcentaje = reglasRefaccionaria().anticipoEncargo): number =>
  Math.max(0, redondear2((total * porcentaje) / 100))

/** An order of a part while it is noted. */
export function nuevoEncargo() {
  return new Formulario(
    {
      cliente: '',
      telefono: '',
      pieza: '',
      articulo: '',
      numeroParte: '',
      mayorista: '',
      vehiculo: '',
      vin: '',
      cantidad: '1',
      precio: '',
      anticipo: '',
    },
    {
      campos: {
        telefono: {
          etiqueta: 'WhatsApp 10 dígitos (para avisar llegada)',
          tipo: 'telefono',
          // Without its country whoever has that number here would read what a customer owes.
          filtro: telefonoConPais,
        },
        numeroParte: { etiqueta: 'No. Parte / OEM', mayusculas: 'todas' },
        mayorista: { etiqueta: 'Mayorista sugerido' },
        vehiculo: { etiqueta: 'Vehículo (Marca Modelo Año)' },
        vin: { etiqueta: 'VIN / Serie', mayusculas: 'todas' },
      },
      revisar(datos) {
        // The defaults make an empty field fail: no quantity counts as 0, which is refused, and no
        // price as -1, because 0 is a valid price.
        const [cantidad = 0, precio = -1] = [leerDinero(datos.cantidad), leerDinero(datos.precio)]
        if (!datos.cliente) return { campo: 'cliente', mensaje: FALTAN }
        if (!datos.pieza.trim()) return { campo: 'pieza', mensaje: FALTAN }
        if (!(cantidad > 0)) return { campo: 'cantidad', mensaje: 'Escribe cuántas son, más de 0' }
        // The telephone may be left empty. Otherwise it has ten digits, or eleven beginning with
        // 1: 19565551234 passes and 956555 does not.
        if (datos.telefono && !/^1?\d{10}$/.test(datos.telefono))
          return { campo: 'telefono', mensaje: 'El teléfono debe tener 10 dígitos' }
        // Nothing for what a guarantee replaces; left empty it was forgotten.
        if (!(precio >= 0)) return { campo: 'precio', mensaje: 'Escribe cuánto paga por cada una' }
        // Read as nothing, what he pays now would be on no record.
        const falla = fallaDeNumero(datos.anticipo)
        if (falla) return { campo: 'anticipo', mensaje: falla }
        // The margin is under a cent, so rounding noise is forgiven but a real cent is not: for
        // one part at 1200, an advance of 1200 passes and 1200.01 is refused.
        return (leerDinero(datos.anticipo) ?? 0) > redondear2(cantidad * precio) + 0.009
          ? { campo: 'anticipo', mensaje: 'El anticipo no puede superar el total del encargo.' }
          : undefined
      },
      async guardar(datos, idUuid): Promise<Encargo | undefined> {
        const [cantidad, precio] = [leerDinero(datos.cantidad) ?? 1, leerDinero(datos.precio) ?? 0]
        const deHoy = await preciosDelCliente(datos.cliente)
        // If the price is not agreed to, nothing is saved and the caller gets undefined.
        if (!(await acordarPrecios([{ ...datos, cantidad, precio }], deHoy))) return undefined
        // revisar compared the advance with quantity times price. The agreed total is worked out
        // separately, so the advance is capped to it below and can never exceed what the order
        // costs.
        const total = totalAcordado([{ articulo: datos.articulo, cantidad, precio }])
        return encargos.guardar(
          obtenerEncargos().nuevo({
            ...datos,
            idUuid,
            cantidad,
            precio,
            anticipo: Math.min(total, redondear2(leerDinero(datos.anticipo) ?? 0)),
            nombreCliente: nombreVisible(buscar('ListaClientes').porUuid(datos.cliente)!),
            fecha: new Date(),
            promesa: new Date(Date.now() + reglasRefaccionaria().diasEncargo * DIA),
          }),
        )
      },
      alFallar: 'No se pudo guardar el encargo. Lo que escribiste sigue aquí.',
    },
  )
}

const telefonoDe = (cliente: string) =>
  telefonoConPais(buscar('ListaClientes').porUuid(cliente)?.telefonoCliente ?? '')

/** Whoever is told that it is there must be this customer, and not one chosen before by mistake. */
export function ponerCliente(f: ReturnType<typeof nuevoEncargo>, cliente: string): void {
  const suyo = telefonoDe(cliente)
  // Must run before the customer is changed, since it compares the telephone with that of the
  // previous one. If they match, nobody typed it and it may be cleared; a typed number gives way
  // just to a customer who has his own.
  if (suyo || f.datos.telefono === telefonoDe(f.datos.cliente)) f.cambiar('telefono', suyo)
  f.cambiar('cliente', cliente)
}
