import { redondear2 } from '#data/database/valores'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { formatearDinero, leerDinero } from '#ui/text/formato'

interface AbonoPedido {
  readonly monto: number
  /** What he needn't pay any more. */
  readonly descuento?: number
  /** "ref 4417": by what the payment is found in the bank. */
  readonly nota: string
}

/** In whole cents; an empty field is none. */
const importeDe = (escrito: string): number | undefined => {
  const importe = leerDinero(escrito || '0')
  return importe === undefined ? undefined : redondear2(importe)
}

/** Asks how much of a subgroup is paid. Nothing where the user went back. */
export function pedirAbono(subgrupo: string, debe: number): Promise<AbonoPedido | undefined> {
  const formulario = new Formulario(
    { monto: debe.toFixed(2), descuento: '', nota: '' },
    {
      revisar({ monto: escrito, descuento }) {
        const [monto, rebaja] = [importeDe(escrito) ?? -1, importeDe(descuento)]
        if (rebaja === undefined || rebaja < 0) return { campo: 'descuento', mensaje: 'Escribe un importe' }
        // He may be let off all of it.
        if (monto < 0 || monto + rebaja <= 0)
          return { campo: 'monto', mensaje: 'El monto del abono debe ser mayor a 0' }
        return monto + rebaja > debe + 0.009
          ? { campo: 'monto', mensaje: `El abono no puede exceder lo que debe (${formatearDinero(debe)})` }
          : undefined
      },
      guardar: async ({ monto, descuento, nota }): Promise<AbonoPedido> => ({
        monto: importeDe(monto)!,
        descuento: importeDe(descuento),
        nota: nota.trim(),
      }),
    },
  )
  /** Where all of it is paid, so much less is to be paid. */
  const descontar = (texto: string) => {
    const { monto, descuento } = formulario.datos
    const paga = (importeDe(monto) ?? 0) + (importeDe(descuento) ?? 0)
    formulario.cambiar('descuento', texto)
    const rebaja = importeDe(texto)
    if (rebaja !== undefined && Math.abs(paga - debe) < 0.005)
      formulario.cambiar('monto', Math.max(0, debe - rebaja).toFixed(2))
  }
  return abrirDialogo<AbonoPedido>(
    cerrar => (
      <DialogoFormulario
        de={formulario}
        titulo={`Abonar a «${subgrupo}»`}
        etiqueta="Abonar"
        // Nothing of it waits for another day.
        secreto
        cerrar={cerrar}
      >
        <Campo de={formulario} campo="monto" etiqueta="Monto" tipo="dinero" autoFocus />
        <Campo
          de={formulario}
          campo="descuento"
          etiqueta="Descuento (opcional)"
          tipo="dinero"
          ayuda="Lo que ya no tiene que pagar"
          alCambiar={descontar}
        />
        <Campo
          de={formulario}
          campo="nota"
          etiqueta="Nota (opcional)"
          pista="Referencia de la transferencia"
          maximo={120}
        />
      </DialogoFormulario>
    ),
    'abono-subgrupo',
  )
}
