import { elegirOpcion } from '#ui/dialogs/dialogos'
import { departamentosConArticulos } from '../departamentos'

export interface Surtido {
  /** Empty: all of them. */
  readonly departamento: string
  /** How much of what there is goes along. */
  readonly parte: number
}

/** Whoever opens another shop doesn't scan five hundred products. */
export async function elegirSurtido(): Promise<Surtido | undefined> {
  const departamentos = departamentosConArticulos()
  const departamento = departamentos.length
    ? await elegirOpcion('¿Qué artículos van?', [
        { valor: '', etiqueta: 'Todos los que hay', icono: 'inventory_2_outlined' },
        ...departamentos.map(nombre => ({ valor: nombre, etiqueta: nombre, icono: 'category_outlined' })),
      ])
    : ''
  if (departamento === undefined) return
  const parte = await elegirOpcion('¿Cuánto de cada uno?', [
    { valor: 1, etiqueta: 'Todo lo que hay', icono: 'inventory_outlined' },
    { valor: 0.5, etiqueta: 'La mitad', icono: 'contrast' },
  ])
  return parte ? { departamento, parte } : undefined
}
