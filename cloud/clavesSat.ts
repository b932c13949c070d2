/** Some of the tax authority's keys, as many as a small shop's shelves need. */
export const clavesProdServ: Readonly<Record<string, string>> = {
  '01010101': 'No existe en el catálogo',
  '10121800': 'Alimento para perros y gatos',
  '15121500': 'Preparados lubricantes',
  '15121501': 'Aceite motor',
  '25171700': 'Sistemas de frenado y componentes',
  '25172504': 'Neumáticos para automóviles o camionetas',
  '25173900': 'Componentes eléctricos',
  '25174002': 'Filtros de aceite',
  '26111701': 'Baterías recargables',
  '26121600': 'Cable eléctrico y accesorios',
  '27111701': 'Destornilladores',
  '27111602': 'Martillos',
  '27112704': 'Taladros eléctricos',
  '30111601': 'Cemento',
  '31161500': 'Tornillos',
  '31161600': 'Pernos',
  '31162000': 'Clavos',
  '31201500': 'Cinta adhesiva',
  '31211500': 'Pinturas y tapa poros',
  '39101600': 'Lámparas y bombillas',
  '40141700': 'Material de ferretería y accesorios de tubería',
  '40171500': 'Tubos comerciales',
  '44121700': 'Instrumentos de escritura',
  '47131604': 'Escobas',
  '47131800': 'Soluciones de limpieza y desinfección',
  '47131810': 'Productos para lavar los trastes',
  '47131811': 'Productos de lavandería',
  '50101700': 'Nueces y semillas sin cáscara',
  '50111500': 'Carne y aves de corral',
  '50112000': 'Carnes procesadas',
  '50131600': 'Huevos y sustitutos',
  '50131609': 'Huevos frescos',
  '50131700': 'Productos de leche y mantequilla',
  '50131800': 'Queso',
  '50161509': 'Azúcares naturales o productos endulzantes',
  '50161813': 'Dulces y goma de mascar',
  '50171550': 'Especias o extractos',
  '50181900': 'Pan, galletas y pastelitos dulces',
  '50192100': 'Botanas',
  '50192701': 'Comidas combinadas empacadas',
  '50201700': 'Café y té',
  '50202201': 'Cerveza',
  '50202301': 'Agua',
  '50202306': 'Refrescos',
  '50221100': 'Granos y cereales',
  '50221300': 'Harina y productos de molinos',
  '53131600': 'Baño y cuerpo',
  '53131608': 'Jabones',
  '53131500': 'Cuidado dental',
  '55101509': 'Libros educativos o de vocabulario',
  '14111704': 'Papel higiénico',
  '14111514': 'Blocs o cuadernos de papel',
  '78181500': 'Servicios de mantenimiento y reparación de vehículos',
  '72101500': 'Servicios de apoyo para la construcción',
  '84111506': 'Servicios de facturación',
}

/**
 * Same shape as clavesProdServ, so buscarClaves can search either.
 */
export const clavesUnidad: Readonly<Record<string, string>> = {
  H87: 'Pieza',
  KGM: 'Kilogramo',
  GRM: 'Gramo',
  LTR: 'Litro',
  MLT: 'Mililitro',
  MTR: 'Metro',
  MTK: 'Metro cuadrado',
  MTQ: 'Metro cúbico',
  XBX: 'Caja',
  XPK: 'Paquete',
  XBG: 'Bolsa',
  XRO: 'Rollo',
  PR: 'Par',
  SET: 'Conjunto',
  KT: 'Kit',
  DZN: 'Docena',
  ACT: 'Actividad',
  E48: 'Unidad de servicio',
}

/**
 * NFD parts each letter from its accent and the marks are then dropped: "Neumáticos" becomes
 * "neumaticos", and "Baño" becomes "bano". Search text and descriptions both pass through here, so
 * accents typed or left out make no difference.
 */
const sinAcentos = (texto: string) => texto.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()

/** Those in which each word begins somewhere; plural and singular are one. */
export function buscarClaves(claves: Readonly<Record<string, string>>, texto: string, limite: number) {
  // A blank text leaves no words, and every() on an empty list is true, so the first entries up to
  // limite come back. Object.entries puts integer-like keys first in rising order, so 01010101,
  // with its leading zero, comes after the other product keys.
  const palabras = sinAcentos(texto).split(/\s+/).filter(Boolean)
  return Object.entries(claves)
    .filter(([clave, descripcion]) => {
      // The space in front lets the key itself count as the beginning of a word.
      const dicho = ` ${clave} ${sinAcentos(descripcion)}`
      // Dropping a final "s" or "es" leaves a stem that fits both forms: "jabones" becomes "jabon"
      // and finds "Jabones", as "jabón" does. The space before it ties the match to a word's
      // beginning, so "tornillo" finds "Tornillos" but not "Destornilladores", and "3116" finds
      // 31161500, 31161600 and 31162000.
      return palabras.every(palabra => dicho.includes(` ${palabra.replace(/e?s$/, '')}`))
    })
    .slice(0, limite)
    .map(([clave, descripcion]) => ({ clave, descripcion }))
}
