import type { Articulo } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import type { Permiso } from '#business/consent/pedirPermiso'
import type { CobroSinVenta } from '#business/drawer/cobroSinVenta'
import { idDeCompraDevuelta } from '#business/drawer/dineroQuitado'
import { moverCaja } from '#business/drawer/moverCaja'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { costoCobrado, ivaDeCompra } from '#business/price/precioConIva'
import { esLineaDePedido, esPedido } from '#business/supplier/filasPedido'
import type { VinculoPrecarga } from '#business/supplier/recepcion'
import { asignarNumero, fechaDeUuid, folioDeUuid, nuevoUuid } from '#data/database/ids'
import { mismoPrecio, redondear4 } from '#data/database/valores'
import { turnoDeCuentas } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { exigirMismasLineas } from '#data/records/ErrorGuardadoDistinto'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { registrarOperacion } from '#data/sync/operaciones'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { cambioArticulo } from '#features/catalogue/partesArticulo'
import { cambiosDePrecio } from '#features/catalogue/puertas'
import { recepcionCancelada, recepcionDePedido } from '#features/suppliers/orders/puertas'
import { buscar, obtener } from '#registry'
import {
  type Ingreso,
  ingresoAFila,
  ingresoDesdeFila,
  type LineaIngreso,
  lineaAFila,
  lineaDesdeFila,
  sumarLineas,
} from './Ingreso'
import {
  comoLlego,
  costosYPrecios,
  type LineaNueva,
  lineaGuardada,
  loteNuevo,
  pagoDeCaja,
  seriesNuevas,
} from './partesIngreso'
import type { PermisoIngreso } from './permisoIngreso'

declare module '#registry' {
  interface Servicios {
    ServicioIngresos: ServicioIngresos
  }
}

/** What follows from the rest of a receipt, or from who saves it. */
type Deducido =
  | 'idUuid'
  | 'idIngreso'
  | 'nombreProveedor'
  | 'usuario'
  | 'autorizacion'
  | 'totalPiezas'
  | 'totalCosto'
  | 'montoCredito'
  | 'cancelado'
  | 'canceladoEn'

type IngresoNuevo = Omit<Ingreso, Deducido> & {
  /** What came with it: what that comes to is what is owed. */
  readonly papel?: Pick<VinculoPrecarga, 'totalDocumento' | 'retenido'>
  /** Of the operation and its receipt: saved again after a doubtful failure it counts once. */
  readonly idUuid?: string
  readonly lineas: readonly LineaNueva[]
  /** What else changes with it: the record of its product, a correction of its stock. */
  readonly ademas?: ParteOperacion
  /** Another till pays it, see `DatosIngreso.otraCaja`. */
  readonly deOtraCaja?: CobroSinVenta
}

const conCostoPropio = ({ idVariante }: Pick<LineaIngreso, 'idVariante'>) =>
  obtenerListaVariantes().costoPropio(idVariante) !== undefined

interface DeIngreso {
  /** How many pieces it is about. */
  cantidad?: number
  /** UUID of the receipt that brought them, where it is known. */
  idIngreso?: string
  /** UUID of their batch: one receipt may bring two, at different costs. */
  lote?: string
  /** UUID of their size: it may cost something else than the others. */
  variante?: string
}

/** What a supplier charged for one piece of this line. */
function costoConIva({ linea, ingreso }: { linea: LineaIngreso; ingreso: Ingreso }): number {
  const { conIva, totalCosto, montoCredito } = ingreso
  // Older receipts have costs without VAT and owe more than these come to; who owes less has paid some of it.
  const porPeso = totalCosto > 0 ? Math.max(1, montoCredito / totalCosto) : 1
  return linea.costo * (conIva ? porPeso : 1 + linea.iva)
}

/** All goods receipts, those of other stations too, and the way to a new one. */
export class ServicioIngresos {
  readonly ingresos = new RegistrosNube<Ingreso>({
    tabla: 'compras',
    tipo: 'ingreso',
    titulo: 'Ingreso de mercancía',
    nombre: ({ referencia, idUuid }) => referencia || `Ingreso #${folioDeUuid(idUuid)}`,
    es: fila => !esPedido(fila),
    leer: ingresoDesdeFila,
    escribir: ingresoAFila,
  })
  readonly lineas = new RegistrosNube<LineaIngreso>({
    tabla: 'compra_detalle',
    tipo: 'ingreso_linea',
    titulo: 'Artículo de un ingreso',
    nombre: ({ nombre }) => nombre,
    es: fila => !esLineaDePedido(fila),
    leer: lineaDesdeFila,
    escribir: lineaAFila,
    claves: { ingreso: ({ idIngreso }) => [idIngreso], articulo: ({ idArticulo }) => [idArticulo] },
  })

  alCerrar() {
    this.ingresos.alCerrar()
    this.lineas.alCerrar()
  }

  lineasDe({ idUuid }: Pick<Ingreso, 'idUuid'>): LineaIngreso[] {
    return this.lineas.por('ingreso', idUuid).sort((a, b) => (a.idUuid < b.idUuid ? -1 : 1))
  }

  /** What its lines come to, where whoever wrote it down hasn't added them up. */
  totalesDe(ingreso: Ingreso): Pick<Ingreso, 'totalPiezas' | 'totalCosto'> {
    const { totalPiezas, totalCosto, conIva } = ingreso
    if (totalPiezas && totalCosto) return { totalPiezas, totalCosto }
    const suma = sumarLineas(this.lineasDe(ingreso), conIva)
    return { totalPiezas: totalPiezas || suma.totalPiezas, totalCosto: totalCosto || suma.totalCosto }
  }

  /** Who brought a product the last time: his UUID, or nothing where nobody knows. */
  ultimoProveedor({ idUuid }: Pick<Articulo, 'idUuid'>): string {
    const lineas = this.lineas.por('articulo', idUuid).sort((a, b) => (a.idUuid < b.idUuid ? 1 : -1))
    for (const { idIngreso } of lineas) {
      const ingreso = this.ingresos.porUuid(idIngreso)
      if (ingreso?.idProveedor && !ingreso.cancelado) return ingreso.idProveedor
    }
    return ''
  }

  /** How many of a product have come since that day. */
  recibidasDesde({ idUuid }: Pick<Articulo, 'idUuid'>, desde: Date): number {
    return this.lineas.por('articulo', idUuid).reduce((suma, { idIngreso, cantidad }) => {
      const { cancelado = true, fecha } = this.ingresos.porUuid(idIngreso) ?? {}
      return cancelado || !fecha || fecha < desde ? suma : suma + cantidad
    }, 0)
  }

  /**
   * What the supplier charged for a piece, VAT included: with the receipt that brought it, where a batch or a number tells it, else
   * the last time that as many came; of more than came at once it is their average. Else what it costs by its record.
   */
  cobrado(
    articulo: Articulo,
    idProveedor: string,
    { cantidad = 0, idIngreso, lote, variante }: DeIngreso = {},
  ): number {
    const { idUuid } = articulo
    const propio = obtenerListaVariantes().costoPropio(variante)
    const recibidas = this.lineas
      .por('articulo', idUuid)
      .filter(linea => (propio === undefined ? !conCostoPropio(linea) : linea.idVariante === variante))
      .flatMap(linea => {
        const ingreso = this.ingresos.porUuid(linea.idIngreso)
        return ingreso?.idProveedor === idProveedor && !ingreso.cancelado && linea.costo
          ? [{ linea, ingreso }]
          : []
      })
      .sort((a, b) => (a.linea.idUuid < b.linea.idUuid ? 1 : -1))
    const deUna =
      (lote && recibidas.find(({ linea }) => linea.idLote === lote)) ||
      (recibidas.find(({ ingreso }) => ingreso.idUuid === idIngreso) ??
        recibidas.find(({ linea }) => linea.cantidad >= cantidad))
    if (deUna) return redondear4(costoConIva(deUna))
    const porRegistro = costoCobrado(propio ?? articulo.precioCompra, ivaDeCompra(articulo))
    let [faltan, suma] = [cantidad, 0]
    for (const una of recibidas) {
      const suyas = Math.min(faltan, una.linea.cantidad)
      suma += suyas * costoConIva(una)
      faltan -= suyas
    }
    // What came before anybody wrote it down cost as much as the rest.
    return redondear4(faltan < cantidad ? suma / (cantidad - faltan) : porRegistro)
  }

  /** Stock, what the goods cost from now on, and what is owed for them change together with it. */
  crearIngreso(nuevo: IngresoNuevo, permiso: PermisoIngreso): Promise<Ingreso> {
    return turnoDeCuentas(() => this.crear(nuevo, permiso))
  }

  private async crear(
    { idUuid = nuevoUuid(), ademas, papel, deOtraCaja, lineas: nuevas, ...datos }: IngresoNuevo,
    permiso: PermisoIngreso,
  ): Promise<Ingreso> {
    await Promise.all([
      this.ingresos.carga,
      this.lineas.carga,
      buscar('ListaProveedores').carga,
      nuevas.some(({ series }) => series?.length) && obtenerSeries().carga,
    ])
    const guardado = this.yaGuardado(idUuid, nuevas)
    if (guardado) return guardado

    const lineas = nuevas.map(linea => comoLlego(linea, datos.conIva))
    const { totalPiezas, totalCosto } = sumarLineas(lineas, datos.conIva, papel)
    const proveedor = buscar('ListaProveedores').porUuid(datos.idProveedor)
    const ingreso: Ingreso = {
      ...datos,
      nombreProveedor: proveedor?.nombre ?? '',
      usuario: nombreUsuario(),
      autorizacion: permiso.via === 'derecho' ? '' : permiso.constancia,
      totalPiezas,
      totalCosto,
      montoCredito: datos.aCredito ? totalCosto : 0,
      deCaja: datos.deCaja === true && !datos.aCredito && totalCosto > 0,
      idUuid,
      idIngreso: asignarNumero('ingreso', idUuid),
      cancelado: false,
    }
    await registrarOperacion({
      uuid: idUuid,
      registro: idUuid,
      tipo: 'ingreso.crear',
      descripcion: `Ingreso ${ingreso.referencia}`.trim(),
      ...unirPartes([
        ademas,
        // As it stands now: another receipt of the same order may have been saved a moment ago.
        await recepcionDePedido(
          ingreso.idPedido,
          idUuid,
          lineas.map(({ articulo: { idArticulo }, variante, cantidad }) => ({
            idArticulo,
            variante: variante?.idUuid,
            cantidad,
          })),
        ),
        this.ingresos.cambio(ingreso),
        pagoDeCaja(ingreso, deOtraCaja),
        ...lineas.map(linea => loteNuevo(linea, idUuid)),
        ...lineas.map(linea => this.lineas.cambio(lineaGuardada(linea, idUuid))),
        ...lineas.flatMap(linea => seriesNuevas(linea, idUuid)),
        ...costosYPrecios(lineas, proveedor),
      ]),
    })
    return ingreso
  }

  private yaGuardado(idUuid: string, nuevas: readonly LineaNueva[]): Ingreso | undefined {
    const guardado = this.ingresos.porUuid(idUuid)
    if (guardado)
      exigirMismasLineas(
        this.lineasDe(guardado),
        nuevas.map(({ articulo, cantidad }) => ({ idArticulo: articulo.idUuid, cantidad })),
      )
    return guardado
  }

  /**
   * What its products had cost, where that is still its doing: a cost that was typed wrong goes with the receipt. What another one
   * that was cancelled had brought is no cost to go back to.
   */
  private async costosDeAntes(ingreso: Ingreso): Promise<(ParteOperacion | undefined)[]> {
    const articulos = buscar('ListaArticulos')
    await articulos.carga
    const pagadas = new Map(
      this.lineasDe(ingreso).flatMap(linea =>
        linea.costoNeto && !conCostoPropio(linea) ? [[linea.idArticulo, linea]] : [],
      ),
    )
    const delArticulo = (articulo: string) =>
      this.lineas.por('articulo', articulo).filter(linea => !conCostoPropio(linea))
    const quitadas = [...pagadas.keys()].flatMap(articulo =>
      delArticulo(articulo).filter(({ idIngreso }) => {
        return idIngreso === ingreso.idUuid || this.ingresos.porUuid(idIngreso)?.cancelado
      }),
    )
    const desde = new Date(Math.min(...quitadas.map(({ idUuid }) => fechaDeUuid(idUuid).getTime())))
    const cambios = pagadas.size ? await cambiosDePrecio({ dias: { desde, hasta: new Date() } }) : []
    return [...pagadas.values()].map(({ idUuid, idArticulo, costoNeto }) => {
      const articulo = articulos.porUuid(idArticulo)
      const suyas = delArticulo(idArticulo)
      const quedan = suyas.filter(otra => !quitadas.includes(otra))
      const llegaronOtras = quedan.some(otra => otra.idUuid > idUuid)
      if (!articulo || articulo.precioCompra !== costoNeto || llegaronOtras) return undefined
      const trajo = (lineas: readonly LineaIngreso[], costo: number) =>
        lineas.some(otra => mismoPrecio(otra.costoNeto ?? 0, costo))
      const esDeQuitada = (costo: number) => trajo(suyas, costo) && !trajo(quedan, costo)
      let costo = costoNeto
      for (const { tipo, articulo: de, antes, ahora } of cambios) {
        if (!esDeQuitada(costo)) break
        if (tipo === 'Costo' && de === idArticulo && mismoPrecio(ahora, costo)) costo = antes
      }
      return costo !== costoNeto ? cambioArticulo(articulo, { precioCompra: costo }) : undefined
    })
  }

  /** The same of sizes that cost something by themselves: their lines tell what that was before. */
  private costosDeTallasAntes(ingreso: Ingreso): (ParteOperacion | undefined)[] {
    const tallas = obtenerListaVariantes()
    const seQuito = ({ idIngreso }: LineaIngreso) =>
      idIngreso === ingreso.idUuid || this.ingresos.porUuid(idIngreso)?.cancelado === true
    const suyas = new Map(
      this.lineasDe(ingreso)
        .filter(conCostoPropio)
        .map(linea => [linea.idVariante, linea]),
    )
    return Array.from(suyas, ([uuid = '', { idUuid, idArticulo, costoNeto, costoAnterior }]) => {
      const talla = tallas.porUuid(uuid)
      const recibidas = this.lineas
        .por('articulo', idArticulo)
        .filter(otra => otra.idVariante === uuid && otra.costoNeto)
        .sort((a, b) => (a.idUuid < b.idUuid ? 1 : -1))
      const quedan = recibidas.filter(otra => !seQuito(otra))
      if (!talla || talla.costo !== costoNeto || quedan.some(otra => otra.idUuid > idUuid)) return undefined
      let costo = costoAnterior
      for (const otra of recibidas.filter(seQuito))
        if (otra.costoNeto === costo && !quedan.some(una => una.costoNeto === costo))
          costo = otra.costoAnterior
      costo ??= quedan[0]?.costoNeto
      return costo ? tallas.cambio({ ...talla, costo }, talla) : undefined
    })
  }

  /** As if the goods had never come: stock, debt, cash, batches, numbered units and the order that they came of. The receipt stays, marked. */
  cancelarIngreso(
    ingreso: Ingreso,
    _permiso: Permiso<'acc.inventario.ajustar'>,
    /** Another till had paid it, and has that money again. */
    deOtraCaja?: CobroSinVenta,
  ): Promise<void> {
    return turnoDeCuentas(() => this.cancelar(ingreso, deOtraCaja))
  }

  private async cancelar(ingreso: Ingreso, deOtraCaja?: CobroSinVenta): Promise<void> {
    const listas = [this.ingresos, this.lineas, obtenerSeries(), obtenerUniones(), obtenerListaVariantes()]
    await Promise.all(listas.map(({ carga }) => carga))
    const actual = this.ingresos.porUuid(ingreso.idUuid) ?? ingreso
    if (actual.cancelado) throw new ErrorExplicado('Ese ingreso ya se había cancelado.')
    const partes = [
      // In a drawer that has been cut since, it is money of today.
      actual.deCaja &&
        moverCaja(
          idDeCompraDevuelta(actual.idUuid),
          {
            tipo: 'entrada',
            monto: actual.totalCosto,
            concepto: `Ingreso #${folioDeUuid(actual.idUuid)} cancelado`,
            categoria: 'Compra de mercancía',
          },
          deOtraCaja,
        ),
      this.ingresos.cambio({ ...actual, cancelado: true, canceladoEn: new Date() }, actual),
      await recepcionCancelada(actual, this.lineasDe(actual)),
      obtenerSeries().regresar(actual.idUuid),
      ...(await this.costosDeAntes(actual)),
      ...this.costosDeTallasAntes(actual),
    ]
    await registrarOperacion({
      registro: actual.idUuid,
      tipo: 'ingreso.cancelar',
      descripcion: `Cancelar ingreso ${actual.referencia}`.trim(),
      ...unirPartes(partes),
    })
  }
}

/** Made when somebody first receives goods. */
export const obtenerIngresos = () => obtener('ServicioIngresos', () => new ServicioIngresos())
