/** Made-up records, the same ones every time. */
export interface ArticuloMuestra {
  id: number
  nombre: string
  sku: string
  existencia: number
  precio: number
  alta: Date
}

const COSAS = [
  'Tornillo',
  'Martillo',
  'Cable',
  'Foco',
  'Aceite',
  'Filtro',
  'Balata',
  'Ñapa de lámina',
  'Jabón',
]
const MEDIDAS = ['1/4', '1/2', '3/8', '10 mm', '20 W', '1 L', 'chico', 'grande', 'galvanizado', 'de uso rudo']

/**
 * Lists built so far, by length: asking again for the same count gives the same array, not a copy.
 */
const hechos = new Map<number, readonly ArticuloMuestra[]>()

export function articulosMuestra(cuantos: number): readonly ArticuloMuestra[] {
  const listos = hechos.get(cuantos) ?? Array.from({ length: cuantos }, (_, n) => hacer(n))
  hechos.set(cuantos, listos)
  return listos
}

/**
 * Everything follows from the index, without randomness: n = 1 gives id 2, "Martillo grande 2",
 * SKU-07919, 13 in stock and a price of 37 / 4 + 5 = 14.25. The day stays within 1 to 28, so it
 * exists in every month.
 */
const hacer = (n: number): ArticuloMuestra => ({
  id: n + 1,
  nombre: `${COSAS[n % COSAS.length]} ${MEDIDAS[(n * 7) % MEDIDAS.length]} ${n + 1}`,
  sku: `SKU-${String((n * 7919) % 100_000).padStart(5, '0')}`,
  existencia: (n * 13) % 90,
  precio: ((n * 37) % 9000) / 4 + 5,
  alta: new Date(2024, n % 12, (n % 28) + 1, n % 24, n % 60),
})
