/*
 * Lets the user edit an order's title and notes in a dialog. The form starts from the order's
 * present values and, on saving, passes the title through leerTitulo before the controller writes
 * both fields together.
 */
import { useState } from 'react'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import type { ControladorPedidoProveedor } from './ControladorPedidoProveedor'
import { leerTitulo } from './pedirTitulo'

/** Title and notes of an order while they are typed. */
export const datosDePedido = (pedido: ControladorPedidoProveedor) =>
  new Formulario(
    { titulo: pedido.pedido.titulo, notas: pedido.pedido.notas },
    {
      campos: { titulo: { etiqueta: 'Título' }, notas: { etiqueta: 'Notas', lineas: 3 } },
      async guardar({ titulo, notas }) {
        const { titulo: nuevo } = await leerTitulo(titulo)
        // An empty result from leerTitulo falls back to the title the order already has, so
        // clearing the field doesn't erase it.
        const cambiado = await pedido.cambiarDatos({ titulo: nuevo || pedido.pedido.titulo, notas })
        // Where nobody agreed, what was typed stays.
        return cambiado || undefined
      },
    },
  )

interface PropsDatos {
  pedido: ControladorPedidoProveedor
  cerrar: () => void
}

function DatosPedido({ pedido, cerrar }: PropsDatos) {
  // The lazy initialiser builds the form once per opening; building it on each render would throw
  // away what was typed.
  const [f] = useState(() => datosDePedido(pedido))
  return (
    <DialogoFormulario de={f} titulo="Datos del pedido" cerrar={() => cerrar()}>
      <Campos de={f} nombres={['titulo', 'notas']} />
    </DialogoFormulario>
  )
}

export const editarDatosPedido = (pedido: ControladorPedidoProveedor) =>
  abrirDialogo<void>(cerrar => <DatosPedido pedido={pedido} cerrar={cerrar} />, 'datos-pedido')
