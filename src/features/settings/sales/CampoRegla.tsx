import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { CampoNumero } from '#ui/fields/CampoNumero'
import { puedeEditarEmpresa } from '../company/formularioEmpresa'

interface PropsRegla {
  etiqueta: string
  vigente: number
  desde: number
  hasta: number
  guardar: (valor: number) => Promise<void>
  /** "15 %", for the notice. */
  decir: (valor: number) => string
}

/** A figure that holds for all tills: kept when its field is left; what can't be meant, or an empty one, stays as it was. */
export const CampoRegla = observer(({ etiqueta, vigente, desde, hasta, guardar, decir }: PropsRegla) => {
  const [escrito, setEscrito] = useState<{ valor?: number }>()
  const cabe = (valor: number) => valor >= desde && valor <= hasta
  const dejar = async (valor = vigente) => {
    if (!cabe(valor)) mostrarAviso('Configuración de ventas', `${etiqueta}: de ${desde} a ${hasta}`)
    else if (valor !== vigente) {
      await guardar(valor)
      mostrarAviso('Configuración de ventas', `${etiqueta}: ${decir(valor)}, en todas las cajas`)
    }
    setEscrito(undefined)
  }
  return (
    <CampoNumero
      etiqueta={etiqueta}
      valor={escrito ? escrito.valor : vigente}
      error={cabe(escrito?.valor ?? vigente) ? '' : `De ${desde} a ${hasta}`}
      deshabilitado={!puedeEditarEmpresa()}
      alCambiar={valor => setEscrito({ valor })}
      alEnviar={dejar}
      alSalir={dejar}
    />
  )
})
