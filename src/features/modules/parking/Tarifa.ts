/*
 * Holds the parking rates as a single record. The column table gives each amount its stored name
 * and default, and both the record type and what the list passes to its base class are derived
 * from it. Readers go through enVigor, which works even before anything has been stored.
 */
import { uuidComun } from '#data/database/ids'
import { leerRealFlexible } from '#data/database/valores'
import { describir, type RegistroDe } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaTarifas: ListaTarifas
  }
}

/** What it is until the owner says so. */
const usual = (valor: number, nombre: string) => ({
  nombre,
  // Only null or undefined gives way to the default. A stored 0 stays 0, which the daily limit
  // needs, since 0 there means no limit.
  leer: (leido: unknown): number => leerRealFlexible(leido) ?? valor,
  escribir: (nuevo: number) => nuevo,
})

/** All amounts are what the customer pays. */
const COLUMNAS_TARIFA = {
  primeraHora: usual(25, 'primera_hora'),
  costoFraccion: usual(10, 'costo_fraccion'),
  minutosFraccion: usual(30, 'minutos_fraccion'),
  minutosTolerancia: usual(10, 'minutos_tolerancia'),
  /** At 0 a day may cost anything. */
  tarifaMaximaDia: usual(180, 'tarifa_maxima_dia'),
  boletoPerdido: usual(150, 'boleto_perdido'),
  tarifaMoto: usual(15, 'tarifa_moto'),
  tarifaCamioneta: usual(35, 'tarifa_camioneta'),
  capacidadCajones: usual(40, 'capacidad_cajones'),
}

/** What parking costs. */
export type Tarifa = RegistroDe<typeof COLUMNAS_TARIFA>

/** There is one. */
const LA_TARIFA = uuidComun('tiendorapv:tarifa_estacionamiento')

class ListaTarifas extends RegistrosNube<Tarifa> {
  constructor() {
    super({
      tabla: 'estac_tarifas',
      tipo: 'tarifa_estacionamiento',
      titulo: 'Tarifas de estacionamiento',
      nombre: () => 'Tarifas de estacionamiento',
      sinNumero: true,
      ...describir(COLUMNAS_TARIFA),
    })
  }

  get enVigor(): Tarifa {
    // With nothing stored yet, a new record takes the same fixed id, so the first save creates the
    // very record that is looked up here later.
    return this.porUuid(LA_TARIFA) ?? this.nuevo({ idUuid: LA_TARIFA })
  }
}

export const obtenerTarifas = (): ListaTarifas => obtener('ListaTarifas', () => new ListaTarifas())
