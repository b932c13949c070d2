/** What sells in such a shop; nobody asks a hairdresser for his stock. */
const POR_GIRO: Readonly<Record<string, string>> = {
  abarrotes: 'Stock de leche',
  tiendita: 'Stock de leche',
  ferreteria: 'Stock de cemento',
  muebleria: 'Stock de colchones',
  refaccionaria: 'Stock de filtros de aceite',
  ropa: 'Stock de playeras',
  estetica: '¿Cuántos cortes este mes?',
  alimentos: '¿Qué combo se vende más?',
  jugos: '¿Qué combo se vende más?',
  papeleria: 'Stock de cuadernos',
  farmacia: 'Stock de alcohol',
  central_abasto: 'Stock de tomate',
  informatica: 'Stock de cable de red',
  estacionamiento: '¿Cuánto cobré hoy en salidas?',
}

/** Questions to begin with, the last one for this kind of shop. */
export const preguntasSugeridas = (giro = ''): readonly string[] => [
  '¿Qué es lo que más se vende?',
  '¿Qué es lo que menos se vende?',
  'Utilidad del mes',
  '¿Cuánto hay por cobrar?',
  POR_GIRO[giro] ?? '¿Cuánto stock tengo?',
]
