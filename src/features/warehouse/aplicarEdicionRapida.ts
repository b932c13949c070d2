/*
 * Carries out one quick edit of a product, which may receive pieces, correct the stock and change
 * its fields at once. It first asks what is still open about the goods, then gathers the
 * correction and the changes into one part, and saves that with the receipt or, if nothing came
 * in, as an operation of its own. The save is the last step, so a no to any question before it
 * returns false.
 */
import type { Articulo } from '#business/article/Articulo'
import type { EdicionRapida } from '#business/article/EdicionRapida'
import { nombreConVariante } from '#business/article/VarianteProducto'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { moverMercancia } from '#business/goods/moverMercancia'
import { ivaDeCompra } from '#business/price/precioConIva'
import { mismoMonto, redondear3 } from '#data/database/valores'
import { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { preguntarMercancia } from '#features/catalogue/preguntarMercancia'
import { conCambio, formatearCantidad } from '#ui/text/formato'
import { confirmarExcedidos } from './excedidos'
import { sumarLineas } from './receipts/Ingreso'
import { pedirIngreso } from './receipts/permisoIngreso'
import { obtenerIngresos } from './receipts/ServicioIngresos'

/** All that is missing of a product may be more than there was of the size that he names. */
async function alcanzaLaTalla({ nombre }: Articulo, talla: string | undefined, correccion: number) {
  const variante = obtenerListaVariantes().porUuid(talla ?? '')
  // With 2 of the size and a correction of -5 this gives -3, and somebody has to agree. Without a
  // size, or with a correction of 0 or more, nothing is asked.
  const quedan = redondear3((variante?.stock ?? 0) + correccion)
  if (!variante || correccion >= 0 || quedan >= 0) return true
  return confirmarExcedidos([{ nombre: nombreConVariante(nombre, variante), hay: variante.stock, quedan }])
}

/** Receives, corrects and changes one product, all of it or nothing. False: whoever was asked didn't want it. */
export async function aplicarEdicionRapida(edicion: EdicionRapida): Promise<boolean> {
  const { idUuid, articulo, recibidas, correccion, cambios, deCaja } = edicion
  const antes = articulo.stock
  const despues = redondear3(antes + recibidas + correccion)
  const nota = `Ajuste desde ingreso rápido: ${formatearCantidad(antes)} → ${formatearCantidad(despues)}`
  // What was sold before it stood in the books is of the size that came now.
  const llegan = recibidas > 0 ? await preguntarMercancia(articulo, recibidas) : {}
  // An empty object means that there was nothing to ask, undefined that somebody went back. The
  // amount is asked without its sign, and the size just received is passed along as what is
  // already known.
  const faltaban =
    llegan && correccion !== 0
      ? await preguntarMercancia(
          articulo,
          Math.abs(correccion),
          { variante: llegan.variante },
          { conLote: true },
        )
      : {}
  if (!llegan || !faltaban) return false
  if (!(await alcanzaLaTalla(articulo, faltaban.variante, correccion))) return false
  // Nobody knew yet of which size they are when it was shown: one that costs something else costs that.
  const deTalla = mismoMonto(edicion.costo, articulo.precioCompra)
    ? obtenerListaVariantes().costoPropio(llegan.variante)
    : undefined
  // Product at 10 and size at 12: a cost left at 10 becomes 12, while one typed as 11 stays 11.
  const costo = deTalla ?? edicion.costo
  const corregida = await moverMercancia([{ articulo: articulo.idUuid, cantidad: correccion, ...faltaban }], {
    documento: idUuid,
    motivo: 'CORRECCION',
    nota,
  })
  const parte = unirPartes([...(cambios ? [cambios] : []), corregida])
  if (recibidas > 0) {
    const { totalCosto } = sumarLineas([{ cantidad: recibidas, costo, iva: ivaDeCompra(articulo) }], false)
    // Asked only when the drawer pays, and before the permission, so a refusal here spares that
    // question.
    if (deCaja && !(await alcanzaLaCaja(totalCosto, 'La compra'))) return false
    const permiso = await pedirIngreso([`${formatearCantidad(recibidas)} de ${articulo.nombre}`])
    if (!permiso) return false
    const ingreso = {
      idUuid,
      idProveedor: edicion.idProveedor,
      referencia: `Ingreso rápido ${articulo.sku}`.trim(),
      observaciones: `Ingreso rápido desde buscar productos — SKU ${articulo.sku}`,
      fecha: new Date(),
      folioProveedor: '',
      uuidCfdi: '',
      aCredito: false,
      deCaja,
      conIva: false,
      lineas: [
        {
          articulo,
          variante: llegan.variante ? obtenerListaVariantes().porUuid(llegan.variante) : undefined,
          series: llegan.series,
          cantidad: recibidas,
          costo,
          nota: 'Ingreso rápido',
        },
      ],
      ademas: parte,
    }
    // `ademas` takes the correction and the changed fields along, so they are saved with the
    // receipt and not in a second step.
    await obtenerIngresos().crearIngreso(ingreso, permiso)
  } else if (parte.filas.length || cambios) {
    // A correction names the operation even if fields change too. With neither rows nor changes
    // nothing is registered, and the answer is still true.
    await registrarOperacion({
      uuid: idUuid,
      registro: articulo.idUuid,
      tipo: correccion ? 'inventario.ajuste' : 'articulo.actualizar',
      descripcion: correccion ? conCambio(articulo.nombre, correccion) : articulo.nombre,
      ...parte,
    })
  }
  return true
}
