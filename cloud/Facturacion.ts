import type { Almacen } from './Almacen'

interface AjustesFacturacion {
  serie: string
  rfc: string
  razon_social: string
  regimen_fiscal: string
  codigo_postal: string
  /** When the certificate came: it takes a moment until it can stamp. */
  csd_en?: number
  /** The next invoice of the series. */
  folio: number
  /** Stamps that are left. */
  timbres: number
}

const SIN_AJUSTES: AjustesFacturacion = {
  serie: 'A',
  rfc: '',
  razon_social: '',
  regimen_fiscal: '',
  codigo_postal: '',
  folio: 1,
  timbres: 25,
}

interface FacturaGuardada {
  uuid: string
  id_venta: string
  estado: string
  xml: string
}

const ACTIVACION = 3000

/** The invoices of one business and what it needs to make them. */
export class Facturacion {
  constructor(
    private readonly almacen: Almacen,
    private readonly negocio: string,
  ) {}

  get ajustes(): AjustesFacturacion {
    const fila = this.almacen.una<{ json: string }>(
      'SELECT json FROM facturacion WHERE id_negocio = ?',
      this.negocio,
    )
    return { ...SIN_AJUSTES, ...(fila && JSON.parse(fila.json)) }
  }

  guardar(cambios: Partial<AjustesFacturacion>) {
    this.almacen.hacer(
      'INSERT OR REPLACE INTO facturacion VALUES (?, ?)',
      this.negocio,
      JSON.stringify({ ...this.ajustes, ...cambios }),
    )
  }

  estado(ahora: number): '' | 'pendiente' | 'activo' {
    const { csd_en } = this.ajustes
    if (!csd_en) return ''
    return ahora - csd_en >= ACTIVACION ? 'activo' : 'pendiente'
  }

  /** All invoices of a sale, the newest first: there should be one. */
  deVenta(venta: string): FacturaGuardada[] {
    return this.almacen.todas(
      'SELECT uuid, id_venta, estado, xml FROM facturas WHERE id_negocio = ? AND id_venta = ? ORDER BY rowid DESC',
      this.negocio,
      venta,
    )
  }

  agregar({ uuid, id_venta, estado, xml }: FacturaGuardada) {
    this.almacen.hacer(
      'INSERT INTO facturas VALUES (?, ?, ?, ?, ?)',
      uuid,
      this.negocio,
      id_venta,
      estado,
      xml,
    )
  }

  cancelar(uuid: string) {
    this.almacen.hacer("UPDATE facturas SET estado = 'cancelada' WHERE uuid = ?", uuid)
  }
}
