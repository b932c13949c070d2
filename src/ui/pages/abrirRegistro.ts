import { abrirRuta } from '#nav/routes/navegador'

/** Opens the page of one record; there `useRegistro` finds it again. */
export const abrirRegistro = (ruta: string, { idUuid }: { readonly idUuid: string }) =>
  abrirRuta(ruta, { consulta: { id: idUuid } })
