import { leerJson, leerObjeto } from '#data/database/valores'
import type { ValorPreferencia } from '#platform/AlmacenClaveValor'
import { normalizarTemaPdf } from './PaletaDocumento'

/** One stored setting. A row of the table below is all that a new one needs. */
export interface Ajuste<T> {
  readonly clave: string
  /**
   * The value to use for a stored or a given one. A missing value, or one of another type, gives the default.
   * `otros` holds the settings of the rows above.
   */
  readonly leer: (valor: unknown, otros: Readonly<Record<string, unknown>>) => T
  /** Stored as JSON text. */
  readonly json?: boolean
  /** Name under which the value follows the user from device to device. */
  readonly nube?: string
  /** It holds for all who work in the business, whoever set it. */
  readonly deTodos?: boolean
}

const siNo = (clave: string, porDefecto: boolean): Ajuste<boolean> => ({
  clave,
  leer: v => (typeof v === 'boolean' ? v : porDefecto),
})

const texto = (clave: string, porDefecto = ''): Ajuste<string> => ({
  clave,
  leer: v => (typeof v === 'string' ? v : porDefecto),
})

const recortar = (valor: unknown) => (typeof valor === 'string' ? valor.trim() : '')
const recortado = (clave: string, siVacio = ''): Ajuste<string> => ({
  clave,
  leer: v => recortar(v) || siVacio,
})

/** One of a few values; the first is the default. Texts are compared in the letter case of the list. */
const unoDe = <const T extends string | number>(clave: string, valores: readonly [T, ...T[]]): Ajuste<T> => ({
  clave,
  leer: v => {
    const texto = recortar(v)
    return valores.find(x => x === v || x === texto.toLowerCase() || x === texto.toUpperCase()) ?? valores[0]
  },
})

const entre = (clave: string, minimo: number, maximo: number, porDefecto: number): Ajuste<number> => ({
  clave,
  leer: v => (Number.isInteger(v) ? Math.min(Math.max(v as number, minimo), maximo) : porDefecto),
})

/** 0 to 10 mm in steps of half a millimetre. */
const margen = (clave: string): Ajuste<number> => ({
  clave,
  leer: v => (Number.isFinite(v) ? Math.round(Math.min(Math.max(v as number, 0), 10) * 2) / 2 : 0),
})

/** A record whose own reader gives the missing members their defaults. */
const registro = (clave: string): Ajuste<Readonly<Record<string, unknown>>> => ({
  clave,
  json: true,
  leer: leerObjeto,
})

const color = (clave: string, porDefecto: number): Ajuste<number> => ({
  clave: `app.historial_ventas.color_tarjeta_${clave}_argb`,
  leer: v => (Number.isInteger(v) ? (v as number) : porDefecto),
})

const conNube = <T>(ajuste: Ajuste<T>, nube: string): Ajuste<T> => ({ ...ajuste, nube })
const deTodos = <T>(ajuste: Ajuste<T>, nube: string): Ajuste<T> => ({ ...ajuste, nube, deTodos: true })

export const NOMBRE_NEGOCIO = 'Mi negocio'

const tonos = ['predeterminado', 'alarma', 'timbre', 'notificacion', 'silencio', 'personalizado'] as const

export const pieDeFabrica = {
  advertencia: 'SE COTIZO 1 METRO DE CABLE LA CANTIDAD FINAL QUE SE USE SE SUMARA AL TOTAL.',
  validez: '* COTIZACION VALIDA 5 DIAS',
  anticipo: '* 50% ANTICIPO EL FINAL VA CONTRA ENTREGA',
  entrega: '* DESPUES DE CONFIRMAR SE PIDE MATERIAL PUEDE TARDAR HASTA 7 DIAS HABILES',
}

/** Every preference of this device: what `PreferenciasApp` calls it, its key, type, default and load rule. */
export const ajustes = {
  // Appearance. The theme is the one text that must be stored exactly.
  modoTema: conNube(
    {
      clave: 'app.theme.mode',
      leer: (v): 'light' | 'dark' | 'system' => (v === 'dark' || v === 'system' ? v : 'light'),
    },
    'themeMode',
  ),

  // What a shared product sheet carries
  compartirMostrarDisponibilidad: conNube(
    siNo('app.compartir.mostrar_disponibilidad', false),
    'compartirMostrarDisponibilidad',
  ),
  compartirMostrarDescripcion: conNube(
    siNo('app.compartir.mostrar_descripcion', false),
    'compartirMostrarDescripcion',
  ),
  compartirAdjuntarImagen: conNube(siNo('app.compartir.adjuntar_imagen', true), 'compartirAdjuntarImagen'),
  compartirIncluirTextoPlano: conNube(
    siNo('app.compartir.incluir_texto_plano', true),
    'compartirIncluirTextoPlano',
  ),

  // Documents
  pdfConImagenesProductos: deTodos(siNo('app.pdf.con_imagenes_productos', false), 'pdfConImagenesProductos'),
  /** Empty: the palette of the business type. */
  pdfTema: deTodos({ clave: 'app.pdf.tema', leer: normalizarTemaPdf }, 'pdfTema'),
  ticketMostrarLogoYDatosEmpresa: conNube(
    siNo('app.ticket.mostrar_logo_datos_empresa', true),
    'ticketMostrarLogoYDatosEmpresa',
  ),

  // Which product fields the screens show
  verSkuProveedor: conNube(siNo('app.articulos.ver_sku_proveedor', true), 'verSkuProveedorArticulos'),
  verNotasInternas: conNube(siNo('app.articulos.ver_notas_internas', true), 'verNotasInternasArticulos'),
  verUrlWeb: conNube(siNo('app.articulos.ver_url_web', true), 'verUrlWebArticulos'),
  verPrecioCompra: conNube(siNo('app.articulos.ver_precio_compra', true), 'verPrecioCompraArticulos'),
  vistaCompacta: conNube(siNo('app.articulos.lista.vista_compacta', false), 'vistaCompactaArticulos'),
  feedbackEscaner: conNube(siNo('app.articulos.lista.feedback_escaner', true), 'feedbackEscanerArticulos'),
  lectorCodigo: unoDe('app.articulos.lector_codigo', ['camara', 'pda']),

  // Ticket printer
  /** Empty until somebody chooses. Bluetooth is whatever the system shows as a serial port. */
  impresoraTipo: unoDe('app.impresora.tipo', ['', 'BLUETOOTH', 'RED', 'SISTEMA']),
  impresoraSistemaTicketNombre: texto('app.impresora.sistema_ticket_nombre'),
  impresoraSistemaEtiquetaNombre: texto('app.impresora.sistema_etiqueta_nombre'),
  impresoraAbrirCajon: siNo('app.impresora.abrir_cajon', false),
  /** Unset until the user chooses; the printer type decides meanwhile. */
  impresoraAutocorte: {
    clave: 'app.impresora.autocorte',
    leer: (v): boolean | undefined => (typeof v === 'boolean' ? v : undefined),
  },
  impresoraMargenIzqMm: margen('app.impresora.margen_izq_mm'),
  impresoraMargenDerMm: margen('app.impresora.margen_der_mm'),
  impresoraIntensidad: unoDe('app.impresora.intensidad', [1, 0, 2]),
  impresoraTicketNegritas: siNo('app.impresora.ticket_negritas', true),
  impresoraCabezaFamilia: unoDe('app.impresora.cabeza_familia', ['GENERAL', 'EPSON', 'POS80', 'TERMICA']),
  impresoraCabezaDensidad: unoDe('app.impresora.cabeza_densidad', [1, 0, 2]),
  impresoraCabezaVelocidad: unoDe('app.impresora.cabeza_velocidad', [0, 1]),
  impresoraEngrosar: siNo('app.impresora.engrosar', false),
  impresoraWindowsDirecto: siNo('app.impresora.windows_directo', false),
  impresoraIp: recortado('app.impresora.ip'),
  impresoraPuerto: {
    clave: 'app.impresora.puerto',
    leer: v => (Number.isInteger(v) && (v as number) >= 1 && (v as number) <= 65535 ? (v as number) : 9100),
  } as Ajuste<number>,
  impresoraAnchoMm: unoDe('app.impresora.ancho_mm', [58, 80]),
  impresoraNombre: recortado('app.impresora.nombre'),
  impresoraDireccion: recortado('app.impresora.direccion'),
  impresoraDriverPerfil: recortado('app.impresora.driver_perfil', 'GENERIC_ESC_POS'),

  // Label printers and scale
  configEtiquetas: registro('app.etiquetas.config'),
  configGaveta: registro('app.etiquetas.gaveta.config'),
  etiquetasAlGuardarIngreso: siNo('app.etiquetas.al_guardar_ingreso', false),
  configBascula: registro('app.bascula.config'),

  // Sale rules
  deshabilitarImpresion: siNo('app.ventas.deshabilitar_impresion', false),
  permitirStockNegativo: deTodos(siNo('app.ventas.permitir_stock_negativo', true), 'permitir_stock_negativo'),
  /** Prices are typed at the till as they stand on the shelf. */
  tecleaPreciosConIva: siNo('app.ventas.teclea_precios_con_iva', true),
  permitirPrecioMenorCatalogo: deTodos(
    siNo('app.ventas.permitir_precio_menor_catalogo', true),
    'permitir_precio_menor_catalogo',
  ),
  sucursalOperativa: recortado('app.sucursal.operativa_uuid'),

  // Cash-cut period
  corteModo: deTodos(
    unoDe('app.caja.modo_corte', ['libre', 'diario', 'semanal', 'mensual']),
    'modoCorteCaja',
  ),
  corteSemanaDesde: deTodos(entre('app.caja.semana_desde', 1, 7, 1), 'corteSemanaDesde'),
  corteSemanaHasta: deTodos(entre('app.caja.semana_hasta', 1, 7, 7), 'corteSemanaHasta'),
  corteDiaMes: deTodos(entre('app.caja.dia_mes', 1, 28, 1), 'corteDiaMes'),
  ultimoCorteIso: conNube(recortado('app.caja.ultimo_corte_iso'), 'ultimoCorteIso'),

  // Company data on documents
  empresaNombre: recortado('app.empresa.nombre', NOMBRE_NEGOCIO),
  empresaDireccion: recortado('app.empresa.direccion'),
  empresaTelefono: recortado('app.empresa.telefono'),
  empresaEmail: recortado('app.empresa.email'),
  empresaWeb: recortado('app.empresa.web'),
  empresaLogoUrl: recortado('app.empresa.logo_url'),
  empresaModoMarca: unoDe('app.empresa.modo_marca_appbar', ['mixto', 'solo_logo', 'solo_nombre']),
  empresaBancoNormal: recortado('app.empresa.banco_normal'),
  empresaTitularNormal: recortado('app.empresa.titular_normal'),
  empresaClabeNormal: recortado('app.empresa.clabe_normal'),
  empresaCuentaNormal: recortado('app.empresa.cuenta_normal'),
  empresaRfcNormal: recortado('app.empresa.rfc_normal'),
  empresaBancoFiscal: recortado('app.empresa.banco_fiscal'),
  empresaTitularFiscal: recortado('app.empresa.titular_fiscal'),
  empresaClabeFiscal: recortado('app.empresa.clabe_fiscal'),
  empresaCuentaFiscal: recortado('app.empresa.cuenta_fiscal'),
  empresaRfcFiscal: recortado('app.empresa.rfc_fiscal'),

  // Quote footer
  pieFactura: deTodos(texto('app.cotizacion.pie.factura'), 'pieFacturaCotizacion'),
  pieAdvertencia: deTodos(
    texto('app.cotizacion.pie.advertencia', pieDeFabrica.advertencia),
    'pieAdvertenciaCotizacion',
  ),
  pieValidez: deTodos(texto('app.cotizacion.pie.validez', pieDeFabrica.validez), 'pieValidezCotizacion'),
  pieAnticipo: deTodos(texto('app.cotizacion.pie.anticipo', pieDeFabrica.anticipo), 'pieAnticipoCotizacion'),
  pieEntrega: deTodos(texto('app.cotizacion.pie.entrega', pieDeFabrica.entrega), 'pieEntregaCotizacion'),
  /** All lines printed in blue. Until they are saved, the three lines above. */
  pieLineasAzules: deTodos(
    {
      clave: 'app.cotizacion.pie.lineas_azules',
      json: true,
      leer: (v, otros): readonly string[] => {
        if (v === undefined) return [otros.pieValidez, otros.pieAnticipo, otros.pieEntrega] as string[]
        return Array.isArray(v) ? v.map(linea => String(linea ?? '').trim()).filter(Boolean) : []
      },
    },
    'pieLineasAzules',
  ),
  /** Whoever decides them has read once which conditions his quotes carry. */
  pieRevisado: siNo('app.cotizacion.pie.revisado', false),
  /** Who answers for a quote, his licence or post, and his signature as a data address. */
  firmaNombre: conNube(recortado('app.cotizacion.firma.nombre'), 'firmaCotizacionNombre'),
  firmaCedula: conNube(recortado('app.cotizacion.firma.cedula'), 'firmaCotizacionCedula'),
  firmaImagen: conNube(recortado('app.cotizacion.firma.imagen'), 'firmaCotizacionImagen'),

  // Card colours of the sales history, ARGB
  colorCotizacion: conNube(color('cotizacion', 0xffe0e0e0), 'historialTarjetaCotizacionArgb'),
  colorVentaCredito: conNube(color('venta_credito', 0xfff8bbd0), 'historialTarjetaVentaCreditoArgb'),
  colorVentaContado: conNube(color('venta_contado', 0xff43a047), 'historialTarjetaVentaContadoArgb'),
  colorVentaFacturada: conNube(color('venta_facturada', 0xfffff59d), 'historialTarjetaVentaFacturadaArgb'),
  colorCancelada: conNube(color('cancelada', 0xffe53935), 'historialTarjetaCanceladaArgb'),
  colorUnida: conNube(color('unida', 0xffe8f5e9), 'historialTarjetaUnidaArgb'),
  colorFacturaCancelada: conNube(
    color('factura_cancelada', 0xff6a1b9a),
    'historialTarjetaFacturaCanceladaArgb',
  ),

  // Agenda reminders
  agendaTonoRuta: recortado('app.notificaciones.agenda.tono_personalizado_path'),
  agendaTonoNombre: recortado('app.notificaciones.agenda.tono_personalizado_nombre'),
  agendaTono: conNube(
    {
      clave: 'app.notificaciones.agenda.tono',
      leer: (v, otros): (typeof tonos)[number] => {
        const tono = tonos.find(t => t === recortar(v).toLowerCase()) ?? 'predeterminado'
        return tono === 'personalizado' && !otros.agendaTonoRuta ? 'predeterminado' : tono
      },
    },
    'tonoNotificacionesAgenda',
  ),
  agendaVibrar: conNube(siNo('app.notificaciones.agenda.vibrar', true), 'vibrarNotificacionesAgenda'),

  telemetriaDesactivada: siNo('app.telemetria.uso_desactivado', false),
} satisfies Record<string, Ajuste<unknown>>

export type NombreAjuste = keyof typeof ajustes
export type Ajustes = { readonly [N in NombreAjuste]: ReturnType<(typeof ajustes)[N]['leer']> }

export const nombresAjustes = Object.keys(ajustes) as NombreAjuste[]

/** The value as it goes to the store. */
export const codificar = ({ json }: Ajuste<unknown>, valor: unknown): ValorPreferencia =>
  json ? JSON.stringify(valor) : (valor as ValorPreferencia)

export function decodificar({ json }: Ajuste<unknown>, guardado: ValorPreferencia | undefined): unknown {
  return json ? leerJson(guardado) : guardado
}
