/** What a vehicle's identification number tells. */
export interface ResultadoVin {
  /** Nothing speaks against it, and it tells the year. */
  readonly valido: boolean
  /** In capitals and without blanks, also where it is wrong. */
  readonly vin: string
  /** Every model year that its letter stands for, the latest first: the letters begin anew after 30 years. */
  readonly anios: readonly number[]
  /** Empty where the maker isn't known. */
  readonly marca: string
  /** What can't be in it, in words for the user … */
  readonly falla?: string
  /** … and whether it may be right all the same: not every maker counts the check digit. */
  readonly dudoso?: boolean
}

const LARGO = 17

const FABRICANTES = `
NISSAN: 3N1 3N6 1N4 1N6 5N1 JN1 JN8
CHEVROLET: 3G1 1G1 2G1 3GC 3GN
VOLKSWAGEN: 3VW 9BW WVW
FORD: 3FA 1FA 1FM 1FT 9BF
HONDA: 3HG 1HG 2HG JHM
MAZDA: 3MZ JM1
TOYOTA: 4T1 5TD JTD JT2
KIA: KNA KND
HYUNDAI: KMH
JEEP: 3C4 1C4`
const marcasPorWmi = new Map(
  FABRICANTES.trim()
    .split('\n')
    .flatMap(linea => {
      const [marca = '', codigos = ''] = linea.split(': ')
      return codigos.split(' ').map(codigo => [codigo, marca] as const)
    }),
)

/** The letters of 1980 to 2009, in their order. */
const LETRAS_ANIO = 'ABCDEFGHJKLMNPRSTVWXY123456789'
const PESOS = [8, 7, 6, 5, 4, 3, 2, 10, 0, 9, 8, 7, 6, 5, 4, 3, 2]
const VALORES = Object.fromEntries(
  ['AJ', 'BKS', 'CLT', 'DMU', 'ENV', 'FW', 'GPX', 'HY', 'RZ'].flatMap((letras, i) =>
    [...letras].map(letra => [letra, i + 1]),
  ),
) as Record<string, number>

/** What somebody meant who typed a letter that no such number has. */
const PARECIDOS: Record<string, string> = { I: '1', O: '0', Q: '0', Ñ: 'N' }

function digitoVerificador(vin: string): string {
  const suma = [...vin].reduce((total, letra, i) => total + (VALORES[letra] ?? Number(letra)) * PESOS[i]!, 0)
  return suma % 11 === 10 ? 'X' : String(suma % 11)
}

function fallaDeLetras(vin: string): string | undefined {
  const lugar = [...vin].findIndex(letra => !/[A-HJ-NPR-Z0-9]/.test(letra))
  if (lugar < 0) return undefined
  const letra = vin[lugar]!
  const parecido = PARECIDOS[letra]
  const donde = `El carácter ${lugar + 1} no puede ser «${letra}»`
  return parecido ? `${donde}: revisa si es «${parecido}».` : `${donde}.`
}

/** Reads a VIN as it was typed or scanned; never fails. */
export function decodificarVin(texto: string, hoy = new Date()): ResultadoVin {
  const vin = texto.toUpperCase().replace(/\s+/g, '')
  const nada = { valido: false, vin, anios: [], marca: '' }
  const letras = fallaDeLetras(vin)
  if (letras) return { ...nada, falla: letras }
  if (vin.length !== LARGO)
    return { ...nada, falla: `Un VIN tiene ${LARGO} caracteres; este tiene ${vin.length}.` }
  const digito = digitoVerificador(vin)
  if (vin[8] !== digito)
    return {
      ...nada,
      dudoso: true,
      falla: `El carácter 9 debería ser «${digito}», no «${vin[8]}»: revisa si hay otro mal escrito.`,
    }
  const marca = marcasPorWmi.get(vin.slice(0, 3)) ?? ''
  const lugar = LETRAS_ANIO.indexOf(vin[9]!)
  if (lugar < 0) return { ...nada, marca, falla: `El carácter 10 («${vin[9]}») no dice ningún año.` }
  const anios: number[] = []
  for (let anio = 1980 + lugar; anio <= hoy.getFullYear() + 1; anio += 30) anios.unshift(anio)
  return { valido: true, vin, anios, marca }
}

/** The number tells another make than this one. Of a make that isn't in the table nobody can say whose numbers its cars bear. */
export function esDeOtraMarca(vin: string, marca: string): boolean {
  const otra = decodificarVin(vin).marca
  const esta = marca.trim().toUpperCase()
  return otra !== '' && otra !== esta && [...marcasPorWmi.values()].includes(esta)
}

/** Somebody wrote such a number, maybe with letters that can't be in it, or one too few as it was read to him. */
export function pareceVin(escrito: string): boolean {
  const vin = escrito.toUpperCase().replace(/\s+/g, '')
  if (!/[\dIOQ]{4}$/.test(vin)) return false
  if (marcasPorWmi.has(vin.slice(0, 3)) && Math.abs(vin.length - LARGO) <= 2) return true
  // In groups it may also be "balatas versa 2015".
  if (/\s/.test(escrito.trim())) return decodificarVin(vin).valido
  const signos = vin.replace(/[A-ZÑ0-9]/g, '').length
  return vin.length === LARGO && /[A-Z]/.test(vin) && signos <= 2
}
