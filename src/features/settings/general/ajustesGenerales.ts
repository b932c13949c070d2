/*
 * Holds the general settings as one table of sections and rows, and works out which of them the
 * present user gets on this device. The table is built once, when the module loads, but the
 * conditions on its rows are checked anew each time the sections are asked for, so no earlier
 * answer is remembered. A row has to pass all its conditions to stay, and a section goes when its
 * last row has gone. The question about a single row runs through the same filtered list, so the
 * two can't disagree.
 */
import type { NombreAjuste } from '#data/settings/ajustes'
import { conCuenta } from '#data/sync/operaciones'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { cumple, type Requisito } from '#nav/access/permisos'
import { seLeOfrece } from '#nav/routes/lugares'
import { equipoSeMueve } from '#platform/equipoSeMueve'
import { plataforma } from '#platform/Plataforma'
import { NOMBRES_AJUSTES } from '../nombresAjustes'

/**
 * Besides what it shows, a row carries its conditions: `falta`, `hay`, and what it inherits from
 * Requisito, such as `claves` and `banderas`, which goes to `cumple`. A `clave` that starts with a
 * slash is taken for a page and must also be on offer as one, so a row of another kind can't begin
 * that way. The `ajuste` names under /configuracion-general in lugares.ts repeat these keys letter
 * for letter, so a renamed key has to change there too.
 */
export interface FilaAjustes extends Requisito {
  /** Its preference, the page that it leads to, or a name of its own. */
  clave:
    | NombreAjuste
    | `/${string}`
    | 'sinonimos'
    | 'mapas'
    | 'gps'
    | 'recorridoGps'
    | 'version'
    | 'respaldo'
    | 'restaurar'
  /**
   * The search entries in lugares.ts carry titles of their own, so a new wording here doesn't
   * reach them.
   */
  titulo: string
  /**
   * Empty for the theme, the maps, the GPS and the version, so whatever draws a row has to cope
   * with an empty text.
   */
  detalle: string
  /**
   * Set on the rows that lead to a page and on `recorridoGps`, `respaldo` and `restaurar`; the
   * others have only the icon of their section.
   */
  icono?: string
  /** Only where this device has what it is about. */
  hay?: () => boolean
  /** What the program still lacks for it. Whoever builds that takes this word away, and the row is there. */
  falta?: string
}

/**
 * Sections and rows appear in the order in which the table lists them, since mapping and filtering
 * both keep it.
 */
interface SeccionGeneral {
  titulo: string
  icono: string
  subtitulo: string
  /**
   * Assigned by hand, four sections to the first column and seven to the second. It isn't worked
   * out again when sections drop out, so the columns can end up uneven.
   */
  columna: 1 | 2
  /**
   * Readonly because the table is shared by all calls: `seccionesGenerales` copies each section
   * with a filtered list and leaves this one whole for the next call.
   */
  filas: readonly FilaAjustes[]
}

// biome-ignore format: a table
const SECCIONES: readonly SeccionGeneral[] = [
  { columna: 1, titulo: 'Tema', icono: 'palette_outlined', subtitulo: 'Apariencia clara, oscura o automática del sistema.', filas: [
    { clave: 'modoTema', titulo: 'Tema', detalle: '' },
  ] },
  { columna: 1, titulo: 'PDF de documentos', icono: 'picture_as_pdf_outlined', subtitulo: 'Imágenes de producto y paleta de color en PDF.', filas: [
    { clave: 'pdfConImagenesProductos', titulo: NOMBRES_AJUSTES.pdfConImagenesProductos, detalle: 'Si está activo, cotización y PDF de venta intentan mostrar miniaturas por artículo', claves: 'pag.empresa.datos' },
    { clave: 'pdfTema', titulo: NOMBRES_AJUSTES.pdfTema, detalle: 'Afecta cotizaciones, facturas, cortes y estados de cuenta', claves: 'pag.empresa.datos' },
  ] },
  { columna: 1, titulo: 'Opciones de compartir artículos', icono: 'share_outlined', subtitulo: 'Qué se incluye al enviar fichas de producto.', filas: [
    { clave: 'compartirMostrarDescripcion', titulo: 'Incluir descripción', detalle: 'Agrega la descripción del producto al texto compartido' },
    { clave: 'compartirMostrarDisponibilidad', titulo: 'Incluir disponibilidad', detalle: 'Agrega “Disponible: X pzas” al texto compartido' },
    { clave: 'compartirAdjuntarImagen', titulo: 'Adjuntar imagen', detalle: 'Descarga y adjunta la imagen al compartir' },
    { clave: 'compartirIncluirTextoPlano', titulo: 'Incluir texto con la imagen', detalle: 'Si se desactiva, solo se compartirá la imagen generada con la información' },
  ] },
  { columna: 1, titulo: 'Campos visibles en artículos', icono: 'visibility_outlined', subtitulo: 'Ocultar al mostrar a un cliente: solo en pantalla, sin borrar nada.', filas: [
    { clave: 'verSkuProveedor', titulo: 'Código de proveedor', detalle: 'SKU / clave del proveedor', claves: 'campo.articulos.proveedor', banderas: ['verProveedor'] },
    { clave: 'verNotasInternas', titulo: 'Notas internas', detalle: 'Observaciones solo para el sistema', claves: 'campo.articulos.notas_internas' },
    { clave: 'verUrlWeb', titulo: 'Link web', detalle: 'Botón «Web» que abre la página del producto', claves: 'campo.articulos.url_web' },
    { clave: 'verPrecioCompra', titulo: 'Precio de compra', detalle: 'Costo de compra y margen de ganancia', claves: 'campo.articulos.precio_compra', banderas: ['verPrecioCompra'] },
  ] },
  { columna: 2, titulo: 'Búsqueda de artículos', icono: 'manage_search_outlined', subtitulo: 'Sinónimos con IA y coincidencia inteligente.', filas: [
    { clave: 'sinonimos', titulo: 'Sinónimos con IA', detalle: 'La búsqueda automática se queda igual. Este botón pide a Gemini/Groq/OpenAI sinónimos del catálogo para enriquecer resultados.' },
  ] },
  { columna: 2, titulo: 'Recordatorios', icono: 'notifications_active_outlined', subtitulo: 'Sonido, vibración y avisos de recordatorios.', filas: [
    { clave: 'agendaTono', titulo: 'Tono de avisos', detalle: 'Los recordatorios salen mientras Tiendora está abierta.' },
  ] },
  { columna: 2, titulo: 'Mapas', icono: 'map_outlined', subtitulo: 'Zonas descargadas y memoria caché sin conexión.', filas: [
    { clave: 'mapas', titulo: 'Almacenamiento de mapas', detalle: '', hay: () => plataforma().nube.direcciones.mapa !== '' },
  ] },
  { columna: 2, titulo: 'Impresora', icono: 'print_outlined', subtitulo: 'Impresoras térmicas, formato de ticket y pruebas.', filas: [
    { clave: '/modulo-impresoras-bluetooth', icono: 'print_outlined', titulo: 'Impresoras', detalle: 'Bluetooth, red (IP) o sistema; papel, perfil y prueba' },
  ] },
  { columna: 2, titulo: 'GPS de este teléfono', icono: 'gps_fixed', subtitulo: 'Control del rastreo en monitoreo.', filas: [
    { clave: 'gps', titulo: 'GPS obligatorio (monitoreo)', detalle: '', claves: '', hay: equipoSeMueve },
  ] },
  { columna: 2, titulo: 'Más opciones', icono: 'more_horiz', subtitulo: 'Sincronización, red local, diagnósticos y respaldo.', filas: [
    { clave: '/configuracion-ventas', icono: 'point_of_sale_outlined', titulo: 'Configuración de ventas', detalle: 'Existencias, precios, corte de caja, pie de cotización y colores del historial' },
    { clave: '/sincronizacion', icono: 'cloud_sync_outlined', titulo: 'Sincronización', detalle: 'Subir pendientes y descargar catálogo al dispositivo' },
    { clave: '/configuracion-red-local', icono: 'dns_outlined', titulo: 'Red local / Servidor', detalle: 'Elige conectar directo a internet, usar esta PC como servidor o enlazar estaciones LAN' },
    { clave: '/consola-sistema', icono: 'terminal_outlined', titulo: 'Ver consola', detalle: 'Lo que ha fallado en este equipo, para contárselo a soporte' },
    { clave: '/gps-log', icono: 'gps_fixed', titulo: 'Consola GPS', detalle: 'Ubicaciones que tomó y envió este equipo' },
    { clave: 'recorridoGps', icono: 'download', titulo: 'Descargar GPS del día', detalle: 'TXT con la latitud y longitud de tu recorrido', hay: () => (equipoSeMueve() || conCuenta()) && ['monitoreo', 'flota'].some(moduloEnUso) },
    { clave: '/configuracion-ia', icono: 'auto_awesome_outlined', titulo: 'Inteligencia artificial', detalle: 'Llaves y orden de los motores que leen tickets y facturas', claves: '', banderas: ['esSuperAdmin'] },
    { clave: 'respaldo', icono: 'lock_outlined', titulo: 'Exportar respaldo cifrado', detalle: 'Guarda todos los datos de este equipo en un archivo .tdra protegido con contraseña', claves: '' },
    { clave: 'restaurar', icono: 'lock_open_outlined', titulo: 'Importar respaldo cifrado', detalle: 'Restaura un archivo .tdra y sobrescribe los datos de este equipo', claves: '' },
    { clave: '/configuracion-privacidad', icono: 'privacy_tip_outlined', titulo: 'Privacidad', detalle: 'Qué datos técnicos se envían, y cuáles puedes apagar' },
    { clave: '/configuracion-mercadopago', icono: 'contactless_outlined', titulo: 'Terminal Mercado Pago', detalle: 'Point Smart: clave, terminales y conciliación de cobros', claves: '' },
    { clave: '/asistente-inicial', icono: 'rocket_launch_outlined', titulo: 'Asistente inicial', detalle: 'Vuelve a elegir el giro, los módulos y los datos del negocio' },
  ] },
  { columna: 2, titulo: 'Acerca de', icono: 'info_outlined', subtitulo: 'Versión instalada y propósito de Tiendora.', filas: [
    { clave: 'version', titulo: 'Tiendora', detalle: '' },
  ] },
]

/**
 * The checks stop at the first that fails: a row with `falta` never runs its `hay`, and a row
 * without `hay` counts as available. Only keys with a slash are put to `seLeOfrece`, so '/gps-log'
 * has to be on offer as a page, while 'gps' goes from `equipoSeMueve` straight to `cumple`. Since
 * `hay` is a function, the platform is asked at this moment and not while the table loads. Without
 * a map address, for instance, 'mapas' fails here, and its section, which has no other row,
 * disappears with it.
 */
const visible = ({ clave, falta, hay, ...requisito }: FilaAjustes) =>
  !falta && (hay?.() ?? true) && (!clave.startsWith('/') || seLeOfrece(clave)) && cumple(requisito)

/** What the general settings show: only rows that do something, and sections with any. */
export const seccionesGenerales = (): SeccionGeneral[] =>
  SECCIONES.map(seccion => ({ ...seccion, filas: seccion.filas.filter(visible) })).filter(
    ({ filas }) => filas.length > 0,
  )

/** Whether a search or a first step may lead to a row of that name. */
export const hayAjusteGeneral = (clave: string): boolean =>
  seccionesGenerales().some(({ filas }) => filas.some(fila => fila.clave === clave))
