import { esNombrePublicoGeneral, PUBLICO_GENERAL } from '#business/customer/publicoGeneral'
import { nombreVisible } from '#business/customer/textosCliente'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { precioConIva, precioSinIva } from '#business/price/precioConIva'
import { folioDeUuid, nacimientoDe } from '#data/database/ids'
import { hojaAbierta } from '#data/database/indices'
import { leerBandera, leerTexto, redondear2 } from '#data/database/valores'
import { columna, describir, enEntrada, type RegistroDe } from '#data/records/columna'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type OpcionesRegistros, type Parte, type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { BORRADO } from '#data/sync/disputas'
import { unirFilas } from '#data/sync/filasPendientes'
import { esAdministrador } from '#nav/access/permisos'
import { buscar, obtener } from '#registry'
import { exigirSuyo } from './exigirSuyo'
import { CLAVES_FICHAS, type ClaveFicha, leerRespuesta, type RespuestasFicha } from './fichasTecnicas'
import { normalizarTipoTrabajo } from './tiposTrabajo'

declare module '#registry' {
  interface Servicios {
    ListaHojas: ListaHojas
    ListaMaterialesHoja: RegistrosNube<MaterialHoja>
  }
}

/** Each answer is a column: two people may fill in one sheet. */
const deFichas = Object.fromEntries(
  CLAVES_FICHAS.map(clave => {
    const texto = columna.texto()
    return [clave, { ...texto, leer: (valor: unknown) => leerRespuesta(clave, texto.leer(valor, 0)) }]
  }),
) as Readonly<Record<ClaveFicha, ReturnType<typeof columna.texto>>>

const COLUMNAS = {
  tipo: {
    leer: (valor: unknown) => normalizarTipoTrabajo(String(valor ?? '')),
    escribir: (tipo: string) => tipo,
  },
  titulo: columna.texto(),
  descripcion: columna.texto(),
  estado: columna.opcion(['ABIERTA', 'EN_PROCESO', 'CERRADA', 'CANCELADA']),
  fechaProgramada: columna.fecha('fecha_programada'),
  fechaCierre: columna.fecha('fecha_cierre'),
  cliente: columna.referencia('id_cliente'),
  /** As the office has written it: who only called it has no record. */
  nombreCliente: columna.texto('nombre_cliente'),
  /** As HTML. */
  informe: columna.texto(),
  observaciones: columna.texto('observaciones_trabajo'),
  /** Under which the cloud has the signatures. */
  imagenFirmaCliente: columna.texto('firma_cliente_url'),
  imagenFirmaTecnico: columna.texto('firma_tecnico_url'),
  /** The owner has approved it, where he does that. */
  vistoBueno: { nombre: 'visto_bueno_admin', leer: leerBandera },
  ...enEntrada({
    persona: columna.referencia('id_usuario_asignado'),
    /** Where the customer wants the work done. */
    lugar: columna.referencia('id_lugar_cliente'),
    firmaCliente: columna.texto('nombre_firma_cliente'),
    firmaTecnico: columna.texto('nombre_firma_tecnico'),
    /** What it said when the customer signed, see `huellaDeHoja`. */
    firmado: columna.texto('contenido_firmado'),
    /** Which signatures those pictures are. UUIDs tell the time: whoever signed last, on whatever device, has signed. */
    ultimaFirmaCliente: columna.referencia('id_firma_cliente'),
    ultimaFirmaTecnico: columna.referencia('id_firma_tecnico'),
    /** The sale that it ended with. */
    venta: columna.referencia('id_venta'),
    /** How much of each material that sale charged, see `sinCobrar`. */
    cobrados: columna.texto('materiales_cobrados'),
    /** How much of each it had when it was closed without one; see also `POR_COBRAR`. */
    alCerrar: columna.texto('materiales_al_cerrar'),
    /** Who has it open, and until when that counts. */
    editor: columna.referencia('id_usuario_bloqueo'),
    editorHasta: columna.fecha('bloqueo_hasta'),
    ...deFichas,
  }),
}

/** Work for a customer, from the visit to the signature. */
export type Hoja = RegistroDe<typeof COLUMNAS> & RespuestasFicha

type NotasHoja = Pick<
  Hoja,
  | 'cliente'
  | 'informe'
  | 'imagenFirmaCliente'
  | 'imagenFirmaTecnico'
  | 'ultimaFirmaCliente'
  | 'ultimaFirmaTecnico'
  | 'firmado'
  | 'editor'
  | 'editorHasta'
>

/** Who has it open: that changes nothing of it. */
const MARCAS: readonly (keyof Hoja)[] = ['editor', 'editorHasta']

type Descripcion = Pick<OpcionesRegistros<Hoja>, 'leer' | 'escribir' | 'camposAparte'>

export const SOLO_ADMINISTRADOR = 'Solo un administrador puede corregir el título o el tipo'

/** What the work is called, and of which kind it is, once it was given to somebody. */
export const puedeCorregirHoja = (): boolean => esAdministrador()

export class ListaHojas extends RegistrosNube<Hoja> {
  constructor() {
    super({
      tabla: 'crm_servicios',
      aparte: 'crm.hoja',
      aPedido: ['informe', 'observaciones_trabajo'],
      antes: { indice: 'idx_sync_hecho_hoja', donde: hojaAbierta },
      tipo: 'hoja',
      titulo: 'Hoja de trabajo',
      nombre: ({ titulo }) => titulo,
      ...(describir(COLUMNAS) as unknown as Descripcion),
      sinNumero: true,
      claves: { cliente: ({ cliente }) => [cliente] },
    })
  }

  /** The sale that ends a sheet writes it by `cambio`: who charges it need not see the others' sheets. */
  override async guardar(hoja: Hoja, vista?: Hoja, ademas?: Parte): Promise<Hoja> {
    await this.carga
    this.exigir([hoja])
    const corrige = vista && (hoja.titulo !== vista.titulo || hoja.tipo !== vista.tipo)
    if (corrige && !puedeCorregirHoja()) throw new ErrorExplicado(SOLO_ADMINISTRADOR)
    // Materials are work, too.
    const soloAdemas = ademas && vista && !this.cambio(hoja, vista)
    return super.guardar(hoja, vista, soloAdemas ? unirPartes([ademas, this.conservar(hoja.idUuid)]) : ademas)
  }

  /** Whoever has only opened it keeps nobody from deleting it. */
  override cambio(nueva: Hoja, vista = this.porUuid(nueva.idUuid)): ParteOperacion | undefined {
    // Whose it was is no longer whose it is, also where the office goes on telling his name.
    const hoja = vista?.cliente && !nueva.cliente ? { ...nueva, nombreCliente: PUBLICO_GENERAL } : nueva
    const parte = super.cambio(hoja, vista)
    const trabajo = (Object.keys(hoja) as (keyof Hoja)[]).some(
      campo => !MARCAS.includes(campo) && hoja[campo] !== vista?.[campo],
    )
    const sigue = parte && trabajo && this.conservar(hoja.idUuid)
    return sigue ? { ...parte, filas: unirFilas(parte.filas, sigue.filas) } : parte
  }

  /** Whoever worked on it meanwhile, where nobody here has heard of that yet, keeps it: see `BORRADO`. */
  override baja(hojas: readonly Hoja[]): ParteOperacion {
    const parte = super.baja(hojas)
    return { ...parte, filas: parte.filas.map(fila => ({ ...fila, antes: { [BORRADO]: null } })) }
  }

  override async borrar(hojas: readonly Hoja[]): Promise<void> {
    await this.carga
    this.exigir(hojas)
    await super.borrar(hojas)
  }

  /** What the program notes by itself, perhaps after the sheet was closed or given to somebody else. */
  async anotar(hoja: Hoja, notas: Partial<NotasHoja>): Promise<void> {
    await super.guardar({ ...hoja, ...notas }, hoja)
  }

  private exigir(hojas: readonly Hoja[]) {
    for (const { idUuid } of hojas) {
      const guardada = this.porUuid(idUuid)
      if (guardada) exigirSuyo(guardada.persona, 'pag.crm.hojas.equipo')
    }
  }
}

export const obtenerListaHojas = (): ListaHojas => obtener('ListaHojas', () => new ListaHojas())

export const estaCerrada = ({ estado }: Pick<Hoja, 'estado'>): boolean =>
  estado === 'CERRADA' || estado === 'CANCELADA'

/** The office may have made it without one. */
export const tituloDeHoja = ({ titulo }: Pick<Hoja, 'titulo'>): string => titulo.trim() || '(Sin título)'

export const fechaDeHoja = ({ fechaCierre, fechaProgramada }: Hoja): Date | undefined =>
  fechaCierre ?? fechaProgramada

/** When it was made; where another program did that, for when it was planned. */
export const hechaEn = (hoja: Hoja): number => Number(nacimientoDe(hoja.idUuid) ?? fechaDeHoja(hoja) ?? 0)

/** As many digits as any moment has: they are compared as text. */
const MS_MAXIMO = 9_999_999_999_999

/** At the end of a text by which sheets are sorted: of those that are alike in all else, the newest comes first. */
export const nuevasPrimero = (hoja: Hoja): number => MS_MAXIMO - hechaEn(hoja)

/** `alCerrar` of a sheet whose technician may not sell: all of it waits for the office. */
export const POR_COBRAR = '{}'

export const esperaCobro = (hoja: Pick<Hoja, 'estado' | 'venta' | 'alCerrar'>): boolean =>
  hoja.estado === 'CERRADA' && !hoja.venta && hoja.alCerrar === POR_COBRAR

/** How much of each material is on a sheet. */
export const cantidadesDe = (hoja: string): string =>
  JSON.stringify(Object.fromEntries(materialesDe(hoja).map(({ idUuid, cantidad }) => [idUuid, cantidad])))

/** Work for somebody who was named only when he paid belongs to him. */
export function clienteDeSuVenta(hoja: string, { idCliente = 0 }: Pick<ResumenVenta, 'idCliente'>): string {
  const { cliente = '' } = obtenerListaHojas().porUuid(hoja) ?? {}
  return cliente || (buscar('ListaClientes').porNumero(idCliente)?.idUuid ?? '')
}

export async function anotarCliente(hoja: string, documento: ResumenVenta): Promise<void> {
  const hojas = obtenerListaHojas()
  await hojas.carga
  const actual = hojas.porUuid(hoja)
  const cliente = clienteDeSuVenta(hoja, documento)
  if (actual && actual.cliente !== cliente) await hojas.anotar(actual, { cliente })
}

type DeQuien = Pick<Hoja, 'cliente' | 'nombreCliente'>

/** Whose work it is, by name; empty for whoever walked in. */
export function nombreEnHoja({ cliente, nombreCliente }: DeQuien): string {
  const suyo = cliente ? buscar('ListaClientes').guardado(cliente) : undefined
  if (suyo) return nombreVisible(suyo)
  const escrito = esNombrePublicoGeneral(nombreCliente) ? '' : nombreCliente
  return escrito || (cliente && 'Cliente')
}

export const clienteDeHoja = (hoja: DeQuien): string => nombreEnHoja(hoja) || PUBLICO_GENERAL

/** The same for all sheets of one customer, with a record or without. */
export const claveDeCliente = (hoja: DeQuien): string => hoja.cliente || nombreEnHoja(hoja)

/** By which a sale or quote says of which work it is. */
export const notaDeHoja = ({ idUuid, titulo }: Pick<Hoja, 'idUuid' | 'titulo'>): string =>
  [`Hoja de trabajo #${folioDeUuid(idUuid)}`, titulo.trim()].filter(Boolean).join(' · ')

const COLUMNAS_MATERIAL = {
  hoja: columna.referencia('id_servicio'),
  articulo: columna.referencia('id_producto'),
  /** Its size or colour. */
  variante: columna.referencia('id_variante'),
  descripcion: columna.texto(),
  cantidad: columna.numeroUsual(1),
  /** What the customer pays for one; the row has it as any line has. */
  precio: {
    nombre: 'precio_unitario',
    leer: (valor: unknown) => precioConIva(Number(valor) || 0),
    escribir: precioSinIva,
  },
  /** In which sale or quote another program has put it; here a sheet's documents tell what is in them. */
  documento: { nombre: 'id_venta', leer: leerTexto },
}

/** What was used for the work, or is labour. */
export type MaterialHoja = RegistroDe<typeof COLUMNAS_MATERIAL>

export const obtenerMaterialesHoja = (): RegistrosNube<MaterialHoja> =>
  obtener(
    'ListaMaterialesHoja',
    () =>
      new RegistrosNube<MaterialHoja>({
        tabla: 'crm_materiales',
        tipo: 'material_hoja',
        titulo: 'Material de una hoja',
        nombre: ({ descripcion }) => descripcion,
        ...describir(COLUMNAS_MATERIAL),
        sinNumero: true,
        claves: { hoja: ({ hoja }) => [hoja] },
      }),
  )

/** In the order in which they were entered. */
export const materialesDe = (hoja: string): MaterialHoja[] =>
  obtenerMaterialesHoja()
    .por('hoja', hoja)
    .sort((a, b) => (a.idUuid < b.idUuid ? -1 : 1))

/** As the till takes them. */
export const materialesComoLineas = (materiales: readonly MaterialHoja[]) =>
  materiales.map(({ articulo, variante, descripcion: nombre, cantidad, precio }) => ({
    ...(articulo && { articulo, ...(variante && { variante }) }),
    nombre,
    cantidad,
    precio,
  }))

export const totalMateriales = (materiales: readonly Pick<MaterialHoja, 'cantidad' | 'precio'>[]): number =>
  redondear2(materiales.reduce((suma, { cantidad, precio }) => suma + redondear2(cantidad * precio), 0))
