/*
 * Asks for a used part that is still owed although no sale recorded its deposit, and turns the
 * answers into a CascoPorDevolver. The form holds text while the user types; `revisar` checks the
 * quantity, and `guardar` converts the texts to numbers and looks up the customer's name. Nothing
 * is stored here: that is left to whoever opened the dialog.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { nombreVisible } from '#business/customer/textosCliente'
import { redondear2 } from '#data/database/valores'
import { CampoCliente } from '#features/customers/puertas'
import { buscar } from '#registry'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { Par } from '#ui/fields/Par'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { leerDinero } from '#ui/text/formato'
import type { CascoPorDevolver } from './recibirCasco'

/**
 * Text, like the other values of the form, and only a starting value that the user can overwrite.
 */
const DEPOSITO = '400.00'

const nuevoFormulario = () =>
  new Formulario(
    { nombrePieza: '', cliente: '', cantidad: '1', porPieza: DEPOSITO, folioVenta: '', notas: '' },
    {
      campos: {
        nombrePieza: {
          etiqueta: 'Pieza con casco',
          pista: 'Alternador Versa 1.6',
          obligatorio: 'Indica el nombre de la pieza.',
          autoFocus: true,
        },
        cantidad: { etiqueta: 'Cantidad', tipo: 'entero', obligatorio: 'Escribe cuántos debe' },
        porPieza: {
          etiqueta: 'Depósito por pieza',
          tipo: 'dinero',
          obligatorio: 'Escribe cuánto dejó, o 0',
          invalido: 'Escribe cuánto dejó, o 0',
        },
        folioVenta: { etiqueta: 'Folio de venta (opcional)', mayusculas: 'todas' },
        notas: { etiqueta: 'Observaciones', maximo: 120 },
      },
      // What can't be read counts as 0 and is refused with it; "1.5" fails as it is no whole
      // number.
      revisar: ({ cantidad }) => {
        const cuantos = leerDinero(cantidad) ?? 0
        return Number.isInteger(cuantos) && cuantos > 0
          ? undefined
          : { campo: 'cantidad', mensaje: 'Un número entero, 1 o más' }
      },
      // `cantidad` and `porPieza` are taken out here so that their texts don't reach the result
      // through `...datos`.
      guardar: async ({ cliente, cantidad: texto, porPieza, ...datos }): Promise<CascoPorDevolver> => {
        // The customer is optional. Where none is found the name stays empty.
        const registrado = buscar('ListaClientes').porUuid(cliente)
        const cantidad = leerDinero(texto) ?? 1
        // The user enters the deposit for one, but the result carries that for all: 3 at 400.00
        // make 1200.00.
        return {
          ...datos,
          idCliente: cliente,
          nombreCliente: registrado ? nombreVisible(registrado) : '',
          cantidad,
          importeDeposito: redondear2((leerDinero(porPieza) ?? 0) * cantidad),
        }
      },
    },
  )

/** An old part that somebody owes, whose deposit was paid without the till. */
export const DialogoCascoPendiente = observer(
  ({ cerrar }: { cerrar: (casco?: CascoPorDevolver) => void }) => {
    // The function itself is passed, not its result: React calls it for the first render only, so
    // what was typed survives the later ones.
    const [de] = useState(nuevoFormulario)
    return (
      <DialogoFormulario
        de={de}
        titulo="Registrar casco pendiente"
        subtitulo="Para un depósito que ya se cobró. El de una venta se anota solo."
        icono="autorenew_rounded"
        ancho={480}
        cerrar={cerrar}
      >
        <Campos de={de} nombres={['nombrePieza']} />
        <MarcoDeCampo de={de} campo="cliente">
          {campo => <CampoCliente {...campo} etiqueta="Cliente / Taller" opcional />}
        </MarcoDeCampo>
        <Par>
          <Campos de={de} nombres={['cantidad', 'porPieza']} />
        </Par>
        <Campos de={de} nombres={['folioVenta', 'notas']} />
      </DialogoFormulario>
    )
  },
)
