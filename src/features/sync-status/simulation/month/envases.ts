/*
 * Lends crates, takes them back or writes them off, through the program's own controller, and
 * enters crates, deposit and cash in the notebook. All three acts are one mover that differs by
 * tipo.
 */
import { runInAction } from 'mobx'
import { ControladorEnvases } from '#features/warehouse/containers/ControladorEnvases'
import type { TipoMovimientoEnvase } from '#features/warehouse/containers/envases'
import { centavos } from './Libreta'
import type { Puesto } from './Puesto'
import { CLIENTES, type Cliente, DEPOSITO, PROVEEDORES, type Proveedor } from './surtido'

/** Crates that customers take along, and those of suppliers, each against money. */
export const envases = (p: Puesto) => {
  const { libreta, azar, caja } = p
  const mover = async (tipo: TipoMovimientoEnvase) => {
    const conProveedor = p.cada(3)
    const quien = conProveedor ? azar.uno(PROVEEDORES) : azar.uno(CLIENTES)
    const suyos = libreta.envases[quien]
    const presta = tipo === 'prestamo'
    // Only crates that are out can come back or be lost.
    if (!presta && !(suyos.cantidad && libreta.mio(`envases ${quien}`, caja))) return
    const cantidad = azar.entero(1, presta ? 6 : suyos.cantidad)
    const monto = cantidad * DEPOSITO
    const control = new ControladorEnvases(
      conProveedor
        ? { idProveedor: p.proveedor(quien as Proveedor).idProveedor }
        : { idCliente: p.cliente(quien as Cliente).idCliente },
    )
    // The controller finds its party by itself, so this polls until it is there. The wait passes
    // in real time, as the month fakes only Date.
    while (!control.parte.id) await new Promise(seguir => setTimeout(seguir, 1))
    await control.recargar()
    runInAction(() => Object.assign(control, { tipo, cantidad: String(cantidad) }))
    // For 4 crates, a loan to a customer brings in 100 and a supplier's loan costs 100; returns
    // reverse both, and a loss moves no cash.
    const entra = tipo === 'cobro_perdida' ? 0 : presta === conProveedor ? -monto : monto
    await p.sale(-entra, control.registrarMovimiento())
    control.alCerrar()
    p.efectivo(entra)
    suyos.cantidad += presta ? cantidad : -cantidad
    suyos.deposito = centavos(suyos.deposito + (presta ? monto : -monto))
    libreta.tocar(`envases ${quien}`, caja)
  }
  return {
    prestarEnvases: () => mover('prestamo'),
    devolverEnvases: () => mover('devolucion'),
    perderEnvases: () => mover('cobro_perdida'),
  }
}
