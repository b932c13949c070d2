import { observer } from 'mobx-react-lite'
import { nombreVisible } from '#business/customer/textosCliente'
import { buscar } from '#registry'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto, type PropsCampoTexto } from '#ui/fields/CampoTexto'
import { elegirCliente } from './elegirCliente'

interface Props extends Pick<PropsCampoTexto, 'pista' | 'ayuda' | 'error' | 'deshabilitado' | 'requerido'> {
  etiqueta?: string
  /** The customer's UUID, or empty. */
  valor: string
  alCambiar: (valor: string) => void
  /** He may be left out, and taken out again. */
  opcional?: boolean
}

/** Chooses a customer, or adds the one who isn't there yet without leaving what one is at. */
export const CampoCliente = observer(
  ({ etiqueta = 'Cliente', pista = 'Elegir cliente', valor, alCambiar, opcional, ...campo }: Props) => {
    const lista = buscar('ListaClientes')
    const cliente = lista.porUuid(valor)
    const nombre = cliente ? nombreVisible(cliente) : 'Cliente eliminado'
    const elegir = async () => {
      const elegido = await elegirCliente()
      if (elegido) alCambiar(elegido.idUuid)
    }
    return (
      <CampoTexto
        {...campo}
        etiqueta={etiqueta}
        pista={pista}
        icono="person_search_outlined"
        valor={valor && (cliente || lista.cargada) ? nombre : ''}
        soloLectura
        alTocar={elegir}
        final={
          opcional &&
          valor && (
            <BotonIcono
              icono="close"
              etiqueta={`Quitar ${etiqueta}`}
              tamano={18}
              alPresionar={() => alCambiar('')}
            />
          )
        }
      />
    )
  },
)
