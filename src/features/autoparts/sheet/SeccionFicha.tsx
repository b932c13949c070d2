/*
 * Puts the usual fields of a part's sheet into the article's form as a folding section, with a
 * button that opens the whole sheet. The fields on the section write straight into the article's
 * form. The whole sheet works on a copy instead, and its result comes back field by field once it
 * is accepted. The keys of `SIN_FICHA` decide what belongs to the sheet: for the copy, for the way
 * back and for telling whose fault it is.
 */
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { Boton } from '#ui/fields/Boton'
import { type Formulario, parteDe } from '#ui/forms/Formulario'
import { SeccionPlegable } from '#ui/pages/SeccionPlegable'
import { useExpandida } from '#ui/pages/useExpandida'
import { enUnaFrase } from '#ui/text/enUnaFrase'
import { type DatosFicha, SIN_FICHA, seUsanFichas } from '../DatosFicha'
import { vendeParaAutos } from '../vendeParaAutos'
import { completarFicha } from './abrirFicha'
import { FichaUsual } from './CamposFicha'

interface PropsSeccion {
  /** The form of the article, which holds the fields of the sheet, too. */
  de: Formulario<DatosFicha & { nombre: string }>
  /**
   * Handed on so that the article isn't taken for a duplicate of itself.
   */
  articulo?: Articulo
}

/** As far as the shop keeps it. */
const loQueLleva = (): string =>
  enUnaFrase([
    ...(moduloEnUso('compatibilidad') ? ['número de parte', vendeParaAutos() && 'OEM', 'marca'] : []),
    moduloEnUso('ubicacion_gavetas') && 'pasillo/gaveta',
    moduloEnUso('cascos_cambio') && 'casco',
  ]) || 'Precios por nivel'

/** The part's sheet in the form of its article: one with it when it is saved. */
export const SeccionFicha = observer(({ de, articulo }: PropsSeccion) => {
  const { datos, falla } = de
  const numero = datos.numeroParte.trim()
  // A fault inside a folded section would go unseen, so one in the sheet's fields counts for
  // unfolding it. One in `ubicacion`, or in a field outside the sheet, doesn't.
  const conFalla = falla !== undefined && falla.campo !== 'ubicacion' && falla.campo in SIN_FICHA
  const [expandida, alAlternar] = useExpandida(numero !== '', conFalla)
  // Below the hook on purpose: React needs the same hooks at each drawing, even when nothing is
  // shown.
  if (!seUsanFichas()) return null
  const completar = async () => {
    // `datos` holds the rest of the article as well; only the sheet's own fields go along.
    const suyos = Object.fromEntries(
      Object.keys(SIN_FICHA).map(campo => [campo, datos[campo as keyof DatosFicha]]),
    ) as unknown as DatosFicha
    const completos = await completarFicha(suyos, datos.nombre, articulo)
    // Left without a result: the article's form keeps what it had.
    if (!completos) return
    // Still not saved: the values only enter the article's form, and its other fields stay
    // untouched.
    for (const campo of Object.keys(SIN_FICHA) as (keyof DatosFicha)[]) de.cambiar(campo, completos[campo])
  }
  return (
    <SeccionPlegable
      titulo={moduloEnUso('ubicacion_gavetas') ? 'Ficha técnica y gaveta' : 'Ficha técnica'}
      subtitulo={loQueLleva()}
      icono="build_circle_outlined"
      resumen={numero || 'Opcional'}
      expandida={expandida}
      alAlternar={alAlternar}
    >
      <FichaUsual de={parteDe(de)} articulo={articulo} />
      {moduloEnUso('compatibilidad') && (
        <Boton
          {...(vendeParaAutos()
            ? {
                icono: 'directions_car_outlined',
                etiqueta: 'Aplicaciones vehiculares, medidas y cruces OEM',
              }
            : { icono: 'compare_arrows', etiqueta: 'Códigos equivalentes y garantía' })}
          alPresionar={completar}
        />
      )}
    </SeccionPlegable>
  )
})
