import { buscarOpcional } from '#registry'
import { iniciosComunes } from './ids'

const inicios = () => iniciosComunes(buscarOpcional('BaseLocal')?.claveEmpresa ?? '')

function traducir<T>(valor: T, de: string, a: string): T {
  const texto = JSON.stringify(valor)
  return texto.includes(de) ? JSON.parse(texto.replaceAll(de, a)) : valor
}

/** Records that all businesses have alike get another identity on their way to the cloud … */
export function comoEnNube<T>(valor: T): T {
  const { aqui, enNube } = inicios()
  return traducir(valor, aqui, enNube)
}

/** … and theirs back here. */
export function comoAqui<T>(valor: T): T {
  const { aqui, enNube } = inicios()
  return traducir(valor, enNube, aqui)
}
