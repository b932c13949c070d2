import { Boton } from '#ui/fields/Boton'
import { type ClavesSugeridas, type CosaVendida, sugerirClaves } from './sugerirClaves'

interface PropsBoton extends CosaVendida {
  /** With both keys, once the user has agreed. */
  alUsar: (claves: ClavesSugeridas) => void
}

/** Puts both into their fields. */
export const ponerClaves =
  (de: { cambiar(campo: keyof ClavesSugeridas, valor: string): void }) =>
  ({ claveProdServ, claveUnidad }: ClavesSugeridas): void => {
    de.cambiar('claveProdServ', claveProdServ)
    de.cambiar('claveUnidad', claveUnidad)
  }

/** Beside the fields for the tax authority's keys: finds both by the name of the product. */
export const BotonSugerirClaves = ({ alUsar, ...cosa }: PropsBoton) => (
  <div>
    <Boton
      variante="texto"
      icono="auto_fix_high"
      etiqueta="Sugerir claves SAT"
      alPresionar={async () => {
        const claves = await sugerirClaves(cosa)
        if (claves) alUsar(claves)
      }}
    />
  </div>
)
