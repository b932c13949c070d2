import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { intentar } from '#ui/dialogs/intentar'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import type { Renglon } from './Renglon'
import type { Renglones } from './Renglones'
import { useCampoEsperado } from './useCampoEsperado'

interface PropsCantidad<R extends Renglon> {
  de: Renglones<R>
  renglon: R
  /** Enter: to the price, or back to the search. */
  alSeguir: () => unknown
}

/** How many a line has: one less, one more, or typed. After a scan the cursor is here, and the next digits replace it. */
export const CampoCantidad = observer(function Cantidad<R extends Renglon>({
  de,
  renglon,
  alSeguir,
}: PropsCantidad<R>) {
  const { clave, cantidad } = renglon
  const nombre = de.nombreDe(renglon)
  const { campo, esperada } = useCampoEsperado(de, clave)
  // While somebody types, "12." and "0" must stay as they stand, also until a store has saved them.
  const [escrito, setEscrito] = useState<string>()
  if (esperada && escrito !== undefined) setEscrito(undefined)
  const salir = () => {
    if (escrito === undefined) return
    const escrita = leerDinero(escrito)
    if (escrita === 0) return de.quitar(renglon)
    if (escrita) setEscrito(undefined)
    return de.asentar()
  }
  const sumar = (piezas: number) => {
    setEscrito(undefined)
    return de.sumar(renglon, piezas)
  }
  return (
    <span className="pasos">
      <BotonIcono
        icono="remove"
        etiqueta={`Uno menos de ${nombre}`}
        tamano={18}
        sinTab
        alPresionar={() => sumar(-1)}
      />
      <span className="cantidad">
        <CampoTexto
          compacto
          tipo={de.vaEntera(renglon) ? 'entero' : 'decimal'}
          pista={`Cantidad de ${nombre}`}
          refCampo={campo}
          valor={escrito ?? (cantidad > 0 ? formatearCantidad(cantidad) : '')}
          alCambiar={texto => {
            // Also right behind a quantity, which stands.
            const nombre = /\p{L}+/u.exec(texto)
            if (nombre) return de.buscarEscrito(nombre[0])
            setEscrito(texto)
            void de.escribir(renglon, { cantidad: leerDinero(texto) ?? 0 } as Partial<R>)
          }}
          alSalir={() => void intentar(salir)}
          alEnviar={alSeguir}
        />
      </span>
      <BotonIcono
        icono="add"
        etiqueta={`Uno más de ${nombre}`}
        tamano={18}
        sinTab
        alPresionar={() => sumar(1)}
      />
    </span>
  )
})
