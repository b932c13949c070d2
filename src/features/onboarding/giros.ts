/*
 * Holds the table of business types and the three ways to ask it: whether a key is known, the
 * entry for a key, and the entries that match a search. Its entries also feed other modules: the
 * starting products take names, unit and VAT rate from them, and the key selects the modules and
 * the suggestions of the cloud. A lookup with an unknown key still gives a usable entry, so
 * callers needn't handle a missing one.
 */
import { sinAcentos } from '#ui/text/sinAcentos'

/** The types of business that the wizard knows: how each is shown, and the products that it starts with. */
export interface Giro {
  /**
   * Compared exactly, case included, and must be unique, since a lookup takes the first match.
   * Renaming one reaches further than this table: 'estacionamiento' is written out in
   * modulosAsistente, and the key is sent to the cloud as the type.
   */
  readonly clave: string
  /**
   * Searched by filtrarGiros, unlike enLista, which the search ignores.
   */
  readonly titulo: string
  /** Where it is one of a plain list. */
  readonly enLista?: string
  /**
   * Part of the search as well, so a change of wording changes what is found: "kilo" leads to
   * central_abasto through its motto alone.
   */
  readonly lema: string
  readonly icono: string
  readonly color: string
  /**
   * These names are also lookup keys. articuloDeSugerido puts them in capitals and looks for them
   * in CLAVES_SAT: 'Limón' becomes 'LIMÓN' and gets '50304100', while a name not found there gets
   * no such code. VAT depends on the exact spelling too, through BASICOS.
   */
  readonly articulos?: readonly string[]
  /** Work and time: nothing that could run out. */
  readonly servicios?: readonly string[]
  /** Sold by weight, and free of VAT. */
  readonly porKilo?: true
}

/**
 * Shared by two types, and the source of BASICOS. A name added here counts as free of VAT unless
 * the filter below excludes it: of these 8, two are excluded and 6 bear none.
 */
const ABARROTES = [
  'Huevo',
  'Leche',
  'Pan de caja',
  'Refresco 600 ml',
  'Sabritas',
  'Aceite 1 L',
  'Azúcar 1 kg',
  'Arroz 1 kg',
]

/** Food that bears no VAT; soft drinks and snacks do. */
export const BASICOS: readonly string[] = ABARROTES.filter(
  nombre => !['Refresco 600 ml', 'Sabritas'].includes(nombre),
)

/**
 * The order counts: a search keeps it, and an empty search shows the table as it stands. Products
 * of a type without porKilo get the rate '16' unless BASICOS has their name, whichever type lists
 * them. A type with neither articles nor services, such as 'otro', starts with an empty catalogue.
 */
export const giros: readonly Giro[] = [
  {
    clave: 'abarrotes',
    titulo: 'Abarrotes / mini-super',
    lema: 'Venta rápida y código de barras',
    icono: 'local_grocery_store_outlined',
    color: '#4CAF50',
    articulos: ABARROTES,
  },
  {
    clave: 'tiendita',
    titulo: 'Tiendita',
    lema: 'Mostrador ágil',
    icono: 'storefront_outlined',
    color: '#009688',
    articulos: ABARROTES,
  },
  {
    clave: 'ferreteria',
    titulo: 'Ferretería y materiales',
    enLista: 'Ferretería / Materiales y renta',
    lema: 'Cortes, varias unidades y precios de obra',
    icono: 'hardware_outlined',
    color: '#FF5722',
    articulos: [
      'Cemento gris 50 kg',
      'Varilla corrugada 3/8" tramo 12 m',
      'Tubo PVC hidráulico 1/2" tramo 6 m',
      'Cable THW-LS calibre 12 AWG',
      'Disco corte metal 4-1/2"',
      'Tornillo hexagonal 1/4" x 2"',
      'Cinta aislante negra',
      'Pegamento PVC azul 120 ml',
    ],
  },
  {
    clave: 'muebleria',
    titulo: 'Mueblería',
    lema: 'Crédito, garantías y rutas de cobro',
    icono: 'chair_outlined',
    color: '#795548',
    articulos: ['Silla comedor', 'Mesa 4 puestos', 'Colchón individual', 'Base de cama'],
  },
  {
    clave: 'refaccionaria',
    titulo: 'Refaccionaria',
    lema: 'Vehículos, gavetas, cascos y reparto',
    icono: 'build_circle_outlined',
    color: '#607D8B',
    articulos: [
      'Filtro de aceite motor',
      'Filtro de aire motor',
      'Bujía estándar',
      'Juego balatas delanteras',
      'Amortiguador delantero',
      'Acumulador 12V',
      'Aceite multigrado 15W-40 1 L',
      'Anticongelante listo para usar 3.78 L',
    ],
  },
  {
    clave: 'ropa',
    titulo: 'Ropa / Boutique',
    lema: 'Tallas, colores y apartados',
    icono: 'checkroom_outlined',
    color: '#E91E63',
    articulos: ['Playera básica', 'Pantalón mezclilla', 'Vestido casual', 'Calcetines'],
  },
  {
    clave: 'estetica',
    titulo: 'Estética / salón',
    lema: 'Servicios, citas y control de agenda',
    icono: 'content_cut_outlined',
    color: '#9C27B0',
    servicios: ['Corte caballero', 'Tinte', 'Manicure', 'Peinado evento'],
  },
  {
    clave: 'alimentos',
    titulo: 'Alimentos / jugos / tortas',
    lema: 'Cobro rápido y combos del día',
    icono: 'restaurant_outlined',
    color: '#FF9800',
    articulos: ['Jugo de naranja', 'Torta de jamón', 'Agua de limón', 'Combo desayuno'],
  },
  {
    clave: 'papeleria',
    titulo: 'Papelería',
    lema: 'Alta rápida y etiquetas por pieza',
    icono: 'edit_note_outlined',
    color: '#3F51B5',
    articulos: [
      'Cuaderno profesional 100 hojas',
      'Bolígrafo tinta negra',
      'Paquete hojas blancas 500',
      'Pegamento adhesivo en barra',
    ],
  },
  {
    clave: 'farmacia',
    titulo: 'Farmacia',
    lema: 'Lotes, existencias y control rápido',
    icono: 'medical_services_outlined',
    color: '#F44336',
    articulos: [
      'Alcohol etílico 250 ml',
      'Agua oxigenada 250 ml',
      'Gasa estéril paquete',
      'Cubrebocas tricapa',
    ],
  },
  {
    clave: 'central_abasto',
    titulo: 'Central de Abasto',
    enLista: 'Central de Abasto / mayoreo',
    lema: 'Venta por kilo, báscula y mayoreo',
    icono: 'scale_outlined',
    color: '#8BC34A',
    porKilo: true,
    articulos: [
      'Tomate saladette',
      'Cebolla blanca',
      'Chile serrano',
      'Papa alfa',
      'Limón',
      'Aguacate Hass',
      'Plátano macho',
      'Zanahoria',
    ],
  },
  {
    clave: 'informatica',
    titulo: 'Servicios de informática',
    lema: 'Taller, redes, equipos y órdenes de servicio',
    icono: 'computer_outlined',
    color: '#00BCD4',
    servicios: [
      'Mantenimiento preventivo de equipo de cómputo',
      'Formateo e instalación de sistema operativo',
    ],
    articulos: [
      'Cable de red UTP Cat6',
      'Memoria RAM DDR4 8 GB',
      'Unidad de estado sólido SSD 480 GB',
      'Cable HDMI 1.8 m',
      'Tóner o cartucho de impresora',
    ],
  },
  {
    clave: 'estacionamiento',
    titulo: 'Estacionamiento / Pensión',
    lema: 'Entradas, salidas con números grandes, tarifas y pensiones',
    icono: 'local_parking_outlined',
    color: '#1F4E8C',
    servicios: [
      'Estacionamiento auto por hora',
      'Fracción adicional',
      'Moto por hora',
      'Camioneta por hora',
      'Pensión mensual',
      'Boleto perdido',
    ],
  },
  {
    clave: 'otro',
    titulo: 'Otro giro',
    enLista: 'Otro',
    lema: 'Empieza limpio solo con lo esencial',
    icono: 'category_outlined',
    color: '#2196F3',
  },
]

/**
 * Takes any value, because strict comparison with the keys turns down whatever isn't a string;
 * that is what makes narrowing to string correct.
 */
export const esGiro = (clave: unknown): clave is string => giros.some(giro => giro.clave === clave)

/**
 * An unknown key becomes its own title, so 'taller' is shown as "taller", with no products to
 * start with. Ask esGiro to learn whether a key exists, since this result doesn't tell. The
 * fallback is a new object on each call, so don't compare entries by identity.
 */
export const buscarGiro = (clave: string): Giro =>
  giros.find(giro => giro.clave === clave) ?? {
    clave,
    titulo: clave,
    lema: 'Punto de venta adaptable',
    icono: 'store_outlined',
    color: '#009688',
  }

/** Those whose title, motto or key holds the text. */
export function filtrarGiros(busqueda: string): readonly Giro[] {
  // Both sides go through sinAcentos, so "ferreteria" also matches "Ferretería". A search of
  // spaces alone is trimmed to nothing, which every text includes, and so gives all types. The
  // line breaks between the fields keep a match from running out of one into the next.
  const buscado = sinAcentos(busqueda.trim())
  return giros.filter(({ titulo, lema, clave }) =>
    sinAcentos(`${titulo}\n${lema}\n${clave}`).includes(buscado),
  )
}
