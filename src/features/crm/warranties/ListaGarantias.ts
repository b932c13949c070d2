/*
 * Describes the record of something sent out under warranty or for repair, and keeps the list of
 * them. The overrides of cambio and baja check the permission before the base class does its part.
 * Screens and the form reach the list through obtenerGarantias. What counts as late is decided in
 * one place, estaVencida, from the expected day and the state: an expected 2026-03-04 is late on
 * 2026-03-05, unless it was delivered or cancelled.
 */
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import type { ParteOperacion } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { tienePermiso } from '#nav/access/permisos'
import { obtener } from '#registry'
import { hoy } from '#ui/hoy'
import { fechaIso } from '#ui/text/formato'

declare module '#registry' {
  interface Servicios {
    ListaGarantias: ListaGarantias
  }
}

/**
 * Both the type of the record and the description given to the base class come from this table, so
 * a field added here reaches both.
 */
const COLUMNAS = {
  tipo: columna.opcion(['GARANTIA', 'COMPOSTURA']),
  /** Days without an hour: "2026-03-05". */
  envio: columna.dia('fecha_envio'),
  aproximada: columna.dia('fecha_aprox_entrega'),
  entrega: columna.dia('fecha_entrega_real'),
  proveedor: columna.referencia('id_proveedor'),
  cliente: columna.referencia('id_cliente'),
  equipo: columna.texto('descripcion_equipo'),
  serie: columna.texto('numero_serie'),
  guia: columna.texto('folio_guia_proveedor'),
  /** The customer has another one meanwhile. */
  prestado: columna.siNo('tiene_corto'),
  prestamo: columna.texto('descripcion_corto'),
  observaciones: columna.texto(),
  estado: columna.opcion(['ENVIADA', 'EN_TALLER', 'LISTA', 'ENTREGADA', 'CANCELADA']),
}

/** What was sent to a supplier's workshop, until it is back. */
export type Garantia = RegistroDe<typeof COLUMNAS>

/**
 * Asked at each call and not kept, since the role may change while the list lives.
 */
export const puedeEditarGarantias = () => tienePermiso('acc.garantias_composturas.mutar')

export class ListaGarantias extends RegistrosNube<Garantia> {
  constructor() {
    super({
      tabla: 'garantias_composturas',
      tipo: 'garantia',
      titulo: 'Garantía o compostura',
      nombre: ({ equipo }) => equipo,
      ...describir(COLUMNAS),
      sinNumero: true,
    })
  }

  /**
   * The check comes before the base class prepares the change, so guardar rejects for a role that
   * may only look, whichever screen called it.
   */
  override cambio(garantia: Garantia, vista?: Garantia): ParteOperacion | undefined {
    this.exigir()
    return super.cambio(garantia, vista)
  }

  /**
   * One check stands for all the records given: without the permission none of them gets as far as
   * the base class.
   */
  override baja(garantias: readonly Garantia[]): ParteOperacion {
    this.exigir()
    return super.baja(garantias)
  }

  /**
   * Throws instead of answering false, so a caller can't go on by forgetting to look at the
   * answer.
   */
  private exigir() {
    if (!puedeEditarGarantias()) throw new ErrorExplicado('No puedes cambiar garantías ni composturas')
  }
}

export const obtenerGarantias = (): ListaGarantias => obtener('ListaGarantias', () => new ListaGarantias())

/** It should be back by now; on its very day it may still come. */
export const estaVencida = ({ aproximada, estado }: Garantia, dia = fechaIso(hoy())): boolean =>
  aproximada !== '' && aproximada.slice(0, 10) < dia && estado !== 'ENTREGADA' && estado !== 'CANCELADA'

/** For its tile at home. */
export const contarVencidas = (): number => obtenerGarantias().todos.filter(una => estaVencida(una)).length
