import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { regresar, volverA } from '#nav/routes/navegador'
import { DialogoCompleto } from '../dialogs/DialogoCompleto'
import type { Formulario } from '../forms/Formulario'
import { useFormulario } from '../forms/useFormulario'
import { BarraGuardar } from './BarraGuardar'
import { PaginaColumnas, type PropsPagina } from './PaginaColumnas'

interface PropsFormulario<D extends object, R> extends Omit<PropsPagina, 'marco' | 'barra'> {
  de: Formulario<D, R>
  /** What its main button says. */
  etiqueta?: string
  /** It is saved: time to say so. */
  alGuardar?: (guardado: R) => void
  /** Over another page: closes it, with whatever was saved. */
  cerrar?: (guardado?: R) => void
  /** As a page it goes back, or here where there is nothing to go back to: mostly the list. */
  rutaAlterna?: string
  /** The page that shows what was saved, also where a menu led here; else it goes back. */
  trasGuardar?: string
}

/** A form as a page, or over one: fields in two columns, "Cancelar" and "Guardar" at the foot. */
export const PaginaFormulario = observer(function Pagina<D extends object, R>({
  de,
  etiqueta,
  alGuardar,
  cerrar,
  rutaAlterna = '/',
  trasGuardar,
  ...pagina
}: PropsFormulario<D, R>) {
  const terminar = cerrar ?? ((guardado?: R) => regresar(guardado, { rutaAlterna }))
  const { marco, guardar, salir } = useFormulario(de, {
    etiqueta,
    titulo: pagina.titulo,
    cerrar: () => terminar(),
    llenaModal: cerrar !== undefined,
    alGuardar: guardado => {
      alGuardar?.(guardado)
      if (trasGuardar) volverA(trasGuardar, guardado)
      else terminar(guardado)
    },
  })
  const barra = <BarraGuardar guardar={guardar} salir={salir} etiqueta={etiqueta} />
  const contenido = <PaginaColumnas {...pagina} marco={marco} barra={barra} />
  return cerrar ? (
    <DialogoCompleto open fullScreen aria-label={pagina.titulo}>
      {contenido}
    </DialogoCompleto>
  ) : (
    contenido
  )
}) as <D extends object, R>(props: PropsFormulario<D, R>) => ReactNode
