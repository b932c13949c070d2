import { observer } from 'mobx-react-lite'
import { useRef, useState } from 'react'
import { navegador } from '#nav/routes/navegador'
import { useEntrada } from '#nav/routes/pagina'
import { intentar } from '#ui/dialogs/intentar'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import type { Renglon } from './Renglon'
import type { Renglones } from './Renglones'
import { useCampoEsperado } from './useCampoEsperado'

/** "24*": so many of what is scanned or named next, as at the till. */
const DE_LO_QUE_SIGUE = /^[\d.,/]+\s*\*$/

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
  const antes = useRef(cantidad)
  const entrada = useEntrada()
  if (esperada && escrito !== undefined) setEscrito(undefined)
  const salir = () => {
    if (escrito === undefined) return
    const escrita = leerDinero(escrito)
    // A question or a notice took the cursor: mostly it asks for this very quantity.
    const loTapan = navegador.tope !== entrada && navegador.tope?.esPagina === false
    if (escrita === 0) return loTapan ? undefined : de.quitar(renglon)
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
            if (escrito === undefined) antes.current = cantidad
            // Also right behind a quantity, which stands.
            const nombre = /\p{L}+/u.exec(texto)
            if (nombre) return de.buscarEscrito(nombre[0])
            if (DE_LO_QUE_SIGUE.test(texto.trim())) {
              setEscrito(undefined)
              void de.escribir(renglon, { cantidad: antes.current } as Partial<R>)
              void de.asentar()
              return de.buscarEscrito(texto)
            }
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
