import { exigirBase } from '#data/database/BaseLocal'

/** What that operation moved, where it came about: the power may go out before anybody learns of it. */
export const lineasRegistradas = (documento: string) =>
  exigirBase().consultar<{ idArticulo: string; cantidad: number }>(
    "SELECT de idArticulo, cantidad FROM libro WHERE documento = ? AND cuenta = 'articulo'",
    [documento],
  )

export const ajusteRegistrado = async (documento: string): Promise<boolean> =>
  (await lineasRegistradas(documento)).length > 0
