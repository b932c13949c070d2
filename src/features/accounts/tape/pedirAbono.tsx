import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { formatearDinero, leerDinero } from '#ui/text/formato'

interface AbonoPedido {
  readonly monto: number
  /** "ref 4417": by what the payment is found in the bank. */
  readonly nota: string
}

/** Asks how much of a subgroup is paid. Nothing where the user went back. */
export function pedirAbono(subgrupo: string, debe: number): Promise<AbonoPedido | undefined> {
  const formulario = new Formulario(
    { monto: debe.toFixed(2), nota: '' },
    {
      revisar({ monto: escrito }) {
        const monto = leerDinero(escrito) ?? 0
        if (!(monto > 0)) return { campo: 'monto', mensaje: 'El monto del abono debe ser mayor a 0' }
        return monto > debe + 0.009
          ? { campo: 'monto', mensaje: `El abono no puede exceder lo que debe (${formatearDinero(debe)})` }
          : undefined
      },
      guardar: async ({ monto, nota }): Promise<AbonoPedido> => ({
        monto: leerDinero(monto)!,
        nota: nota.trim(),
      }),
    },
  )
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
