import { EdicionHoja } from '#features/crm/sheet/EdicionHoja'
import { materialesPorCobrar } from '#features/crm/sinCobrar'
import { obtenerEncargos } from '#features/modules/counter-orders/ListaEncargos'
import { pasarA } from '#features/modules/counter-orders/moverEncargo'
import { nuevoEncargo } from '#features/modules/counter-orders/nuevoEncargo'
import { Despachador } from '#features/modules/dispatch/counter/Despachador'
import { obtenerNotas } from '#features/modules/dispatch/ListaNotas'
import { abrirEncargo } from '#features/pos/abrirEncargo'
import { cobrarEnCaja } from './cobrarEnCaja'
import type { Puesto } from './Puesto'
import { CLIENTES, PAGA, SIN_TALLA } from './surtido'

/** What is ordered for a customer, gathered at the counter or used for his job, and paid at whatever till. */
export const encargos = (p: Puesto) => {
  const { azar } = p
  /** What he gets when it is there, or wherever he comes for it. */
  const pedir = () => {
    const pedido = { quien: azar.uno(CLIENTES), clase: azar.uno(SIN_TALLA), talla: '' }
    return { ...pedido, cantidad: azar.entero(1, 4) }
  }

  return {
    /** Ordered for him, and half of it paid. */
    async encargar() {
      const pedido = pedir()
      const { quien, clase, cantidad } = pedido
      const anticipo = azar.entero(1, cantidad * PAGA - 1)
      const { efectivo, como } = p.pago(anticipo)
      const f = nuevoEncargo()
      f.cambiar('cliente', p.cliente(quien).idUuid)
      f.cambiar('pieza', clase)
      f.cambiar('articulo', p.articulo(clase).idUuid)
      f.cambiar('cantidad', String(cantidad))
      f.cambiar('precio', String(PAGA))
      f.cambiar('anticipo', String(anticipo))
      const guardando = f.guardar()
      await p.equipo.responder(['forma-de-pago', como])
      p.encargado((await guardando)!.idUuid, 'encargo', pedido, anticipo)
      p.efectivo(efectivo)
    },
    /** Gathered at the counter, to be paid at a till. */
    async despachar() {
      const pedido = pedir()
      const mostrador = new Despachador()
      mostrador.f.cambiar('despachador', 'ROSA')
      mostrador.f.cambiar('cliente', pedido.quien)
      await mostrador.renglones.agregar(p.articulo(pedido.clase), pedido.cantidad)
      p.encargado((await mostrador.f.guardar())!.idUuid, 'nota', pedido)
      mostrador.alCerrar()
    },
    /** Used for a job. */
    async abrirHoja() {
      const pedido = pedir()
      const { f, renglones, alCerrar } = new EdicionHoja(undefined, {
        cliente: p.cliente(pedido.quien).idUuid,
      })
      f.cambiar('titulo', 'Afinación')
      await renglones.agregar(p.articulo(pedido.clase), pedido.cantidad)
      p.encargado((await f.guardar())!.idUuid, 'hoja', pedido)
      alCerrar()
    },
    async cobrarEncargo() {
      const [uuid, suyo] = p.abierto('encargo', 'nota', 'hoja') ?? []
      if (!uuid || !suyo) return
      const { tipo, clase, talla, cantidad, anticipo, quien } = suyo
      const movidas = p.repartir(clase, talla, cantidad)
      if (!movidas) return
      const { idUuid: cliente } = p.cliente(quien)
      if (tipo === 'encargo') await pasarA('recibido')(obtenerEncargos().porUuid(uuid)!)
      // As their pages do it, which load this code when it is asked for: then it would be another till's.
      const como = {
        encargo: () => ({ tipo, lineas: [{ articulo: p.articulo(clase).idUuid, cantidad, precio: PAGA }] }),
        nota: () => ({ tipo: 'nota_despacho', lineas: obtenerNotas().porUuid(uuid)!.renglones }),
        hoja: () => ({ tipo, lineas: materialesPorCobrar(uuid) }),
      }[tipo as 'encargo' | 'nota' | 'hoja']()
      await abrirEncargo({
        encargo: { tipo: como.tipo, id: uuid, titulo: 'Encargo', anticipo },
        cliente,
        lineas: como.lineas,
      })
      await cobrarEnCaja(p, { movidas, quien, anticipo, apartado: uuid })
      suyo.estado = 'entregado'
    },
  }
}
