import { useState } from 'react'
import { CampoTexto } from '#ui/campos/CampoTexto'
import { abrirDialogo } from '#ui/dialogos/dialogos'
import { MarcoDialogo } from '#ui/dialogos/MarcoDialogo'
import type { ControladorPedidoProveedor } from './ControladorPedidoProveedor'

interface PropsDatos {
  pedido: ControladorPedidoProveedor
  cerrar: () => void
}

function DatosPedido({ pedido, cerrar }: PropsDatos) {
  const [titulo, setTitulo] = useState(pedido.pedido.titulo)
  const [notas, setNotas] = useState(pedido.pedido.notas)
  const guardar = async () => {
    await pedido.cambiarDatos({ titulo: titulo.trim() || pedido.pedido.titulo, notas: notas.trim() })
    cerrar()
  }
  return (
    <MarcoDialogo
      titulo="Datos del pedido"
      cerrar={cerrar}
      principal={{ etiqueta: 'Guardar', alPresionar: guardar }}
    >
      <CampoTexto etiqueta="Título" valor={titulo} alCambiar={setTitulo} />
      <CampoTexto etiqueta="Notas" valor={notas} alCambiar={setNotas} lineas={3} />
    </MarcoDialogo>
  )
}

export const editarDatosPedido = (pedido: ControladorPedidoProveedor) =>
  abrirDialogo<void>(cerrar => <DatosPedido pedido={pedido} cerrar={cerrar} />, 'datos-pedido')
