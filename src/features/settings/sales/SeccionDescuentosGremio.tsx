/*
 * Shows one percentage field per trade level, and nothing where the module for customer price
 * levels isn't in use. The current figure comes from descuentosGremio and a new one goes out
 * through fijarDescuentoGremio; in between CampoRegla checks it against 0 and DESCUENTO_MAXIMO,
 * skips an unchanged one and gives the notice.
 */
import { observer } from 'mobx-react-lite'
import type { DescuentosNivel } from '#business/price/reglasPrecio'
import { DESCUENTO_MAXIMO, descuentosGremio, fijarDescuentoGremio } from '#features/autoparts/tarifasGremio'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { Par } from '#ui/fields/Par'
import { Ajuste } from '#ui/pages/Ajuste'
import { Seccion } from '#ui/pages/Seccion'
import { CampoRegla } from './CampoRegla'

/**
 * Gives the order of the fields and their labels. The type check refuses a key that
 * DescuentosNivel doesn't have, yet keeps the exact names, so each can be used as a level.
 */
const NIVELES = [
  ['descuentoMecanico', 'Mecánico'],
  ['descuentoTaller', 'Taller'],
  ['descuentoFlotilla', 'Flotilla y mayoreo'],
] as const satisfies readonly [keyof DescuentosNivel, string][]

/** Kept when the field is left. */
const Descuento = observer(({ nivel, etiqueta }: { nivel: keyof DescuentosNivel; etiqueta: string }) => (
  <CampoRegla
    etiqueta={`${etiqueta} (%)`}
    vigente={descuentosGremio()[nivel]}
    desde={0}
    hasta={DESCUENTO_MAXIMO}
    guardar={valor => fijarDescuentoGremio(nivel, valor)}
    decir={valor => `${valor} % menos`}
  />
))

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
