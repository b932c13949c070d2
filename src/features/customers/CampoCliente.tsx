import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { buscar } from '#registry'
import { CampoElegido } from '#ui/fields/CampoElegido'
import type { PropsCampoTexto } from '#ui/fields/CampoTexto'
import { elegirCliente } from './elegirCliente'

interface Props extends Pick<PropsCampoTexto, 'pista' | 'ayuda' | 'error' | 'deshabilitado' | 'requerido'> {
  etiqueta?: string
  /** The customer's UUID, or empty. */
  valor: string
  alCambiar: (valor: string) => void
  /** He may be left out, and taken out again. */
  opcional?: boolean
  /** Who is named there without being one. */
  sinRegistro?: string
}

const nombreDeEliminado = (cliente?: Cliente) =>
  cliente ? `${nombreVisible(cliente)} (eliminado)` : 'Cliente eliminado'

/** Chooses a customer, or adds the one who isn't there yet without leaving what one is at. */
export const CampoCliente = observer(
  ({
    etiqueta = 'Cliente',
    pista = 'Elegir cliente',
    valor,
    alCambiar,
    opcional,
    sinRegistro = '',
    ...campo
  }: Props) => {
    const lista = buscar('ListaClientes')
    const cliente = lista.porUuid(valor)
    const nombre = cliente ? nombreVisible(cliente) : nombreDeEliminado(lista.guardado(valor))
    const elegir = async () => {
      const elegido = await elegirCliente()
      if (elegido) alCambiar(elegido.idUuid)
    }
    return (
      <CampoElegido
        {...campo}
        etiqueta={etiqueta}
        pista={pista}
        icono="person_search_outlined"
        valor={!valor ? sinRegistro : cliente || lista.cargada ? nombre : ''}
        alElegir={elegir}
        alQuitar={opcional ? () => alCambiar('') : undefined}
      />
    )
  },
)
