import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { DescuentosNivel } from '#business/price/reglasPrecio'
import { DESCUENTO_MAXIMO, descuentosGremio, fijarDescuentoGremio } from '#features/autoparts/tarifasGremio'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { CampoNumero } from '#ui/fields/CampoNumero'
import { Par } from '#ui/fields/Par'
import { Ajuste } from '#ui/pages/Ajuste'
import { Seccion } from '#ui/pages/Seccion'
import { puedeEditarEmpresa } from '../company/formularioEmpresa'

const NIVELES = [
  ['descuentoMecanico', 'Mecánico'],
  ['descuentoTaller', 'Taller'],
  ['descuentoFlotilla', 'Flotilla y mayoreo'],
] as const satisfies readonly [keyof DescuentosNivel, string][]

const cabe = (porcentaje: number) => porcentaje >= 0 && porcentaje <= DESCUENTO_MAXIMO

/** Kept when the field is left; what can't be meant, or an empty one, stays as it was. */
const Descuento = observer(({ nivel, etiqueta }: { nivel: keyof DescuentosNivel; etiqueta: string }) => {
  const vigente = descuentosGremio()[nivel]
  const [escrito, setEscrito] = useState<{ valor?: number }>()
  const guardar = async (valor = vigente) => {
    if (!cabe(valor)) mostrarAviso('Configuración de ventas', `${etiqueta}: de 0 a ${DESCUENTO_MAXIMO} %`)
    else if (valor !== vigente) {
      await fijarDescuentoGremio(nivel, valor)
      mostrarAviso('Configuración de ventas', `${etiqueta}: ${valor} % menos, en todas las cajas`)
    }
    setEscrito(undefined)
  }
  return (
    <CampoNumero
      etiqueta={`${etiqueta} (%)`}
      valor={escrito ? escrito.valor : vigente}
      error={cabe(escrito?.valor ?? vigente) ? '' : `De 0 a ${DESCUENTO_MAXIMO}`}
      deshabilitado={!puedeEditarEmpresa()}
      alCambiar={valor => setEscrito({ valor })}
      alEnviar={guardar}
      alSalir={guardar}
    />
  )
})

/** What trade customers pay less, as long as the shop has prices for them. */
export const SeccionDescuentosGremio = observer(() =>
  moduloEnUso('niveles_precio_cliente') ? (
    <Ajuste nombre="descuentosGremio">
      <Seccion
        titulo="Descuentos de mecánico, taller y flotilla"
        icono="workspace_premium_outlined"
        subtitulo="Sobre el precio de lista, según el nivel de precio del cliente. Una pieza con precio propio para ellos se cobra a ese, y nada baja de su costo."
      >
        <Par>
          {NIVELES.map(([nivel, etiqueta]) => (
            <Descuento key={nivel} nivel={nivel} etiqueta={etiqueta} />
          ))}
        </Par>
      </Seccion>
    </Ajuste>
  ) : null,
)
