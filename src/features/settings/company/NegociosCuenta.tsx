/*
 * Draws one row for each business of the account and lets the user move between them. The open one
 * carries a check and can't be pressed; pressing another passes its id to cambiarNegocio. Title
 * and subtitle come from the page that shows the list.
 */
import { observer } from 'mobx-react-lite'
import { negociosDeCuenta } from '#data/session/negociosDeCuenta'
import { cambiarNegocio } from '#features/access/cambiarNegocio'
import { buscar } from '#registry'
import { LogoNegocio } from '#ui/images/LogoNegocio'
import { Seccion } from '#ui/pages/Seccion'
import { Iniciales } from '#ui/text/Iniciales'
import { inicialesNegocio } from '#ui/text/inicialesNegocio'
import { FilaOpcion } from '../FilaOpcion'

/**
 * Half of it serves as the radius, so the square logo of 40 is cut to a circle of radius 20.
 */
const LADO = 40

interface PropsNegocios {
  titulo: string
  subtitulo: string
}

/** Those that his account opens: whose page this is, and the way to the same page of another one. */
export const NegociosCuenta = observer(({ titulo, subtitulo }: PropsNegocios) => {
  const negocios = negociosDeCuenta()
  // Without this an account with no businesses would show a heading over nothing.
  if (!negocios.length) return null
  return (
    <Seccion titulo={titulo} icono="swap_horiz" subtitulo={subtitulo}>
      {negocios.map(({ id, nombre, abierto }) => {
        // Used in either case: as the whole picture of a business that isn't open, and as the
        // substitute handed to the logo of the open one.
        const iniciales = <Iniciales>{inicialesNegocio(nombre)}</Iniciales>
        return (
          <FilaOpcion
            key={id}
            inicio={
              // This device has the logo of no other.
              abierto ? (
                <LogoNegocio
                  url={buscar('PreferenciasApp').empresaLogoUrl}
                  ancho={LADO}
                  alto={LADO}
                  radio={LADO / 2}
                  ajuste="cover"
                  sustituto={iniciales}
                />
              ) : (
                iniciales
              )
            }
            fin={abierto ? 'check_circle' : 'radio_button_unchecked'}
            titulo={nombre}
            detalle={abierto ? 'Abierto en este equipo' : undefined}
            alPresionar={abierto ? undefined : () => cambiarNegocio(id)}
          />
        )
      })}
    </Seccion>
  )
})
