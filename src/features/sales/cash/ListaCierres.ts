import { personaActual } from '#business/drawer/PersonaCaja'
import { leerJson, leerObjeto } from '#data/database/valores'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { buscarOpcional, obtener } from '#registry'
import { type CorteCaja, leerCorteCaja } from './CorteCaja'

declare module '#registry' {
  interface Servicios {
    ListaCierres: ListaCierres
  }
}

const COLUMNAS = {
  tipo: columna.opcion(['corte', 'entrega']),
  fecha: columna.fecha(),
  /** The till, by name and for sure. */
  caja: columna.texto(),
  equipo: columna.texto(),
  sucursal: columna.texto('id_sucursal'),
  persona: columna.texto(),
  /** Cash that was handed over, and what stayed for expenses. */
  monto: columna.numero(),
  reserva: columna.numero(),
  nota: columna.texto(),
  /** All of a cut, as JSON. */
  corte: columna.texto(),
}

/** A cut or a delivery of any till of the shop. */
export type CierreCaja = RegistroDe<typeof COLUMNAS>

/**
 * What all devices of the shop may read of its drawers. Each drawer counts only what it noted itself: this tells the owner of the
 * others, and keeps their cuts when a till breaks.
 */
export class ListaCierres extends RegistrosConfiguracion<CierreCaja> {
  constructor() {
    super({
      entrada: 'caja.cierre',
      tipo: 'cierre_caja',
      titulo: 'Corte de caja',
      nombre: ({ tipo, caja }) => `${tipo === 'corte' ? 'Corte' : 'Entrega'} ${caja}`.trim(),
      sinNumero: true,
      ...describir(COLUMNAS),
    })
  }

  /** For the operation that makes it. */
  anotar(idUuid: string, datos: Partial<CierreCaja>) {
    const origen = buscarOpcional('ServicioRedLocal')?.origenActual
    const { nombre, usuario } = personaActual()
    return this.cambio(
      this.nuevo({
        idUuid,
        fecha: new Date(),
        caja: origen?.origenNombre ?? '',
        equipo: origen?.origenEquipoId ?? '',
        sucursal: idSucursalActual() ?? '',
        persona: nombre || usuario,
        ...datos,
      }),
    )
  }
}

export const obtenerCierres = (): ListaCierres => obtener('ListaCierres', () => new ListaCierres())

export const corteDeCierre = ({ idUuid, corte, caja }: CierreCaja): CorteCaja =>
  leerCorteCaja({ ...leerObjeto(leerJson(corte)), idUuid, caja })
