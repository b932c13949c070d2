/*
 * Asks which roll is in use, from a list of known ones or, through a second dialog, by its
 * measures. Both ways end in a Rollo, or in undefined when the user goes back.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo, elegirOpcion } from '#ui/dialogs/dialogos'
import { Par } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'
import { ROLLOS, type Rollo, rolloAMedida, textoMedida } from './Rollo'

const nuevoFormulario = () =>
  new Formulario(
    { largo: '40', cola: '0' },
    {
      revisar: ({ largo, cola }) => {
        // An unreadable length becomes 0 and fails the lower limit. A blank tail counts as 0, but
        // an unreadable one stays undefined, so that it is refused instead of taken for none.
        const [bandera = 0, deCola] = [leerDinero(largo), cola.trim() ? leerDinero(cola) : 0]
        if (bandera < 5 || bandera > 300) return { campo: 'largo', mensaje: 'De 5 a 300 mm' }
        return deCola === undefined || deCola < 0 || deCola > 200
          ? { campo: 'cola', mensaje: 'De 0 a 200 mm' }
          : undefined
      },
      guardar: async ({ largo, cola }) => rolloAMedida(leerDinero(largo) ?? 0, leerDinero(cola) ?? 0),
    },
  )

const DialogoMedida = observer(({ cerrar }: { cerrar: (rollo?: Rollo) => void }) => {
  // Handing over the function itself builds the form once per opened dialog, so typed values
  // survive a new render.
  const [de] = useState(nuevoFormulario)
  return (
    <DialogoFormulario
      de={de}
      titulo="Otra medida"
      icono="straighten_rounded"
      ancho={480}
      etiqueta="Usar"
      cerrar={cerrar}
    >
      <Par>
        <Campo de={de} campo="largo" etiqueta="Largo imprimible (mm)" tipo="decimal" requerido />
        <Campo de={de} campo="cola" etiqueta="Cola (mm)" tipo="decimal" />
      </Par>
    </DialogoFormulario>
  )
})

/**
 * Shares the list of values with the roll names, so no roll may be called this.
 */
const OTRA = 'otra'

/** What size the roll in the printer is. Nothing where the user went back. `inesperada`: see `elegirOpcion`. */
export async function elegirRollo(
  titulo: string,
  actual: Rollo,
  como: { mensaje: string; inesperada?: boolean },
): Promise<Rollo | undefined> {
  const elegido = await elegirOpcion(
    titulo,
    [
      ...ROLLOS.map(rollo => ({ valor: rollo.nombre, etiqueta: rollo.nombre, detalle: textoMedida(rollo) })),
      { valor: OTRA, etiqueta: 'Otra medida', detalle: 'Largo y cola en milímetros' },
    ],
    ROLLOS.find(({ nombre }) => nombre === actual.nombre)?.nombre,
    como,
  )
  // Going back matches no name and gives undefined too.
  return elegido === OTRA
    ? abrirDialogo<Rollo>(cerrar => <DialogoMedida cerrar={cerrar} />, 'medida-rollo')
    : ROLLOS.find(({ nombre }) => nombre === elegido)
}
