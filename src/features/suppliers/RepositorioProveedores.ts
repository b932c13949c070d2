/*
 * Keeps the suppliers in memory together with what is owed to each, and writes the movements that
 * change it. The debt is no field of the supplier's row: it comes from the sums in libro_sumas,
 * held in deudas and put into each record as it is read. A payment or an adjustment adds a row to
 * movimientos_deuda, and the debt shown moves once the changed sums come in. The sums must
 * therefore be loaded before the suppliers.
 */
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { leerTexto, redondear2 } from '#data/database/valores'
import { SumasLibro } from '#data/ledger/SumasLibro'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { registrarOperacion } from '#data/sync/operaciones'
import type { Permiso } from '#features/access/pedirPermiso'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { filaDeProveedor, type Proveedor, proveedorDesdeFila } from './Proveedor'

declare module '#registry' {
  interface Servicios {
    RepositorioProveedores: RepositorioProveedores
  }
}

/** Who may change what the shop owes. */
export type PermisoDeuda = Permiso<'acc.deudas.mutar'>

/**
 * Used at the start and on emptying, so both have the same account and rounding.
 */
const nuevasDeudas = () => new SumasLibro('proveedor', redondear2)

/** All suppliers, what the shop owes them, and every write of both. */
export class RepositorioProveedores extends RegistrosNube<Proveedor> {
  private deudas = nuevasDeudas()

  constructor() {
    super({
      tabla: 'proveedores',
      tipo: 'proveedor',
      nombre: ({ nombre }) => nombre,
      // Looks the debt up at the time of reading; deudas doesn't exist until super() has returned.
      leer: (fila, idProveedor) => ({
        ...proveedorDesdeFila(fila),
        idUuid: leerTexto(fila.id),
        idProveedor,
        deuda: this.deudas.de(leerTexto(fila.id)),
      }),
      escribir: filaDeProveedor,
      claves: { rfc: ({ rfc }) => (rfc ? [rfc] : []) },
    })
    this.seguir('libro_sumas', cambios =>
      this.poner(
        this.deudas.anotar(cambios).flatMap(uuid => {
          // A sum may come before its supplier. It is noted in deudas all the same, and leer finds
          // it when the record arrives.
          const proveedor = this.porUuid(uuid)
          return proveedor ? { ...proveedor, deuda: this.deudas.de(uuid) } : []
        }),
      ),
    )
  }

  /** Those in use, by name. */
  get activos(): readonly Proveedor[] {
    return this.todos.filter(({ oculto }) => !oculto).sort((a, b) => a.nombre.localeCompare(b.nombre, 'es'))
  }

  porRfc(rfc: string): Proveedor | undefined {
    return this.por('rfc', rfc)[0]
  }

  /** What was paid to him lessens the debt. */
  pagar(proveedor: Proveedor, monto: number, permiso: PermisoDeuda): Promise<Proveedor> {
    return this.moverDeuda(proveedor, 'pago', monto, permiso)
  }

  /** Puts the debt right where the books are wrong. */
  async ajustarDeuda(proveedor: Proveedor, deuda: number, permiso: PermisoDeuda): Promise<Proveedor> {
    // Measured from the present sum, not from the record passed in, which may be old. From 1499.5
    // to 0 gives -1499.5; a difference that rounds to zero writes no row.
    const diferencia = redondear2(deuda - this.deudas.de(proveedor.idUuid))
    return diferencia ? this.moverDeuda(proveedor, 'ajuste', diferencia, permiso) : proveedor
  }

  /**
   * A payment comes with a positive monto, an adjustment with a signed one, so tipo is needed to
   * read the row. The permit isn't looked at: its type obliges callers to have one.
   */
  private async moverDeuda(
    { idUuid, nombre }: Proveedor,
    tipo: 'pago' | 'ajuste',
    monto: number,
    _permiso: PermisoDeuda,
  ): Promise<Proveedor> {
    await registrarOperacion({
      tipo: `proveedor.${tipo}`,
      descripcion: nombre,
      filas: [
        {
          tabla: 'movimientos_deuda',
          id: nuevoUuid(),
          campos: { id_titular: idUuid, tipo_titular: 'PROVEEDOR', tipo, monto, fecha_movimiento: isoUtc() },
        },
      ],
    })
    // Looked up again, since the record passed in still has the old debt.
    return this.porUuid(idUuid)!
  }

  protected override vaciar() {
    this.deudas = nuevasDeudas()
  }

  protected override async *leerRegistros(base: BaseAbierta) {
    const sumas = await base.consultar<FilaSql>("SELECT * FROM libro_sumas WHERE cuenta = 'proveedor'")
    // Before the records: read the other way round, they would miss their sums.
    this.deudas.anotar({ guardadas: sumas, borradas: [] })
    yield* super.leerRegistros(base)
  }
}
