import { useState } from 'react'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import type { ControladorPedidoProveedor } from './ControladorPedidoProveedor'
import { leerTitulo } from './pedirTitulo'

interface PropsDatos {
  pedido: ControladorPedidoProveedor
  cerrar: () => void
}

function DatosPedido({ pedido, cerrar }: PropsDatos) {
  const [titulo, setTitulo] = useState(pedido.pedido.titulo)
  const [notas, setNotas] = useState(pedido.pedido.notas)
  const guardar = async () => {
    const { titulo: nuevo } = await leerTitulo(titulo)
    await pedido.cambiarDatos({ titulo: nuevo || pedido.pedido.titulo, notas: notas.trim() })
    cerrar()
  }
  return (
    <MarcoDialogo
      titulo="Datos del pedido"
      cerrar={cerrar}
      principal={{ etiqueta: 'Guardar', alPresionar: guardar }}
    >
      <div style={{ display: 'grid', gap: 12 }}>
        <CampoTexto etiqueta="Título" valor={titulo} alCambiar={setTitulo} />
        <CampoTexto etiqueta="Notas" valor={notas} alCambiar={setNotas} lineas={3} />
      </div>
    </MarcoDialogo>
  )
}

export const editarDatosPedido = (pedido: ControladorPedidoProveedor) =>
  abrirDialogo<void>(cerrar => <DatosPedido pedido={pedido} cerrar={cerrar} />, 'datos-pedido')
