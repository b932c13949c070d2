import { abrirRuta } from '#nav/routes/navegador'

/** Opens the page of one record; there `useRegistro` finds it again. Who comes for one field of its form is led to it. */
export const abrirRegistro = (ruta: string, { idUuid }: { readonly idUuid: string }, campo?: string) =>
  abrirRuta(ruta, { consulta: { id: idUuid, ...(campo && { ajuste: campo }) } })
