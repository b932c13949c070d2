import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { esDeCinta } from '#business/document/DocumentoVenta'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Desplegable } from '#ui/fields/Desplegable'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { Campo } from '#ui/forms/Campo'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { obtenerSeguimientos, type Seguimiento } from '../ListaSeguimientos'

export const TIPOS_SEGUIMIENTO = {
  SEGUIMIENTO: 'Seguimiento',
  LLAMADA: 'Llamada',
  WHATSAPP: 'WhatsApp',
  NOTA: 'Nota',
} as const

function nuevoFormulario({ idUuid: cliente }: Cliente) {
  const lista = obtenerSeguimientos()
  const inicial: Pick<Seguimiento, 'titulo' | 'detalle' | 'tipo' | 'documento'> = {
    titulo: '',
    detalle: '',
    documento: '',
    tipo: 'SEGUIMIENTO',
  }
  return new Formulario(inicial, {
    campos: { titulo: { etiqueta: 'Título', obligatorio: 'El título es obligatorio' } },
    guardar: (datos, idUuid) =>
      lista.guardar(lista.nuevo({ ...datos, idUuid, cliente, persona: obtenerListaUsuarios().yo })),
  })
}

interface Props {
  cliente: Cliente
  cerrar: (seguimiento?: Seguimiento) => void
}

const DialogoSeguimiento = observer(({ cliente, cerrar }: Props) => {
  const [f] = useState(() => nuevoFormulario(cliente))
  const documentos = buscar('ListaVentas')
    .deCliente(cliente.idCliente)
    .filter(venta => !esDeCinta(venta))
  return (
    <DialogoFormulario de={f} titulo="Nuevo seguimiento" icono="add_comment" cerrar={cerrar}>
      <Campos de={f} nombres={['titulo']} />
      <Campo de={f} campo="detalle" etiqueta="Detalle" lineas={3} />
      <MarcoDeCampo de={f} campo="tipo">
        {campo => <Desplegable {...campo} etiqueta="Tipo" opciones={opcionesDe(TIPOS_SEGUIMIENTO)} />}
      </MarcoDeCampo>
      {documentos.length > 0 && (
        <MarcoDeCampo de={f} campo="documento">
          {campo => (
            <Desplegable
              {...campo}
              etiqueta="Vincular cotización/venta"
              opciones={[
                { valor: '', etiqueta: 'Sin documento' },
                ...documentos.toReversed().map(({ idUuid, folio, tipoDocumento, fechaDocumento, total }) => ({
                  valor: idUuid,
                  etiqueta: `${folio} · ${tipoDocumento}`,
                  detalle: `${fechaCorta(fechaDocumento)} · ${formatearDinero(total)}`,
                })),
              ]}
            />
          )}
        </MarcoDeCampo>
      )}
    </DialogoFormulario>
  )
})

export async function anotarSeguimiento(cliente: Cliente): Promise<Seguimiento | undefined> {
  const nuevo = await abrirDialogo<Seguimiento>(cerrar => (
    <DialogoSeguimiento cliente={cliente} cerrar={cerrar} />
  ))
  if (nuevo) avisarHecho('Seguimiento guardado')
  return nuevo
}
