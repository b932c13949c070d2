import { observer } from 'mobx-react-lite'
import { accionCambiarEmpresa } from '#features/access/cambiarNegocio'
import { haySalida } from '#features/access/salir'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { bloqueoRapido } from '#shell/keyboard/bloqueoRapido'
import { haySoporte } from '#system/help/support/contactos'
import { LogoNegocio } from '#ui/images/LogoNegocio'
import { AYUDA } from '#ui/pages/accionesEncabezado'
import { BotonesEncabezado } from '#ui/pages/BotonesEncabezado'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { useCabenEtiquetas } from '#ui/pantalla'
import { Icono } from '#ui/text/Icono'
import { enUnRenglon } from '#ui/text/recorte'
import { BotonPerfil } from './BotonPerfil'
import { ChipRedLocal } from './ChipRedLocal'
import { IndicadorSync, tinteBarraSync } from './IndicadorSync'
import { SelectorBarra } from './SelectorBarra'

/** Logo and name of the business, or the one of them that it wants to be known by. */
const MarcaNegocio = observer(() => {
  const { empresaNombre, empresaLogoUrl, empresaModoMarca } = buscar('PreferenciasApp')
  const soloLogo = empresaModoMarca === 'solo_logo' && empresaLogoUrl !== ''
  return (
    <>
      {empresaModoMarca !== 'solo_nombre' && (
        <LogoNegocio
          url={empresaLogoUrl}
          ancho={soloLogo ? 120 : 34}
          alto={34}
          radio={9}
          sustituto={
            soloLogo ? (
              // A logo that this device can't show must not leave the shop without a name.
              <strong aria-hidden style={{ ...enUnRenglon, display: 'block', lineHeight: '34px' }}>
                {empresaNombre}
              </strong>
            ) : (
              <span className="loseta">
                <Icono nombre="storefront_rounded" tamano={17} />
              </span>
            )
          }
        />
      )}
      <h1 className={soloLogo ? 'solo-lectores' : undefined}>{empresaNombre}</h1>
    </>
  )
})

/** Where this device sells. */
const SelectorSucursal = observer(() => {
  const { activas, aqui } = buscar('ListaSucursales')
  return (
    <SelectorBarra
      etiqueta="Sucursal operativa"
      icono="storefront_rounded"
      opciones={activas.map(({ idUuid, nombre }) => ({ valor: idUuid, nombre }))}
      actual={aqui.idUuid}
      alElegir={sucursalOperativa => buscar('PreferenciasApp').cambiar({ sucursalOperativa })}
    />
  )
})

const SOPORTE = {
  icono: 'support_agent',
  etiqueta: 'Soporte',
  alPresionar: async () => void (await import('#system/help/support/abrirSoporte')).abrirSoporte(),
}

const PERFIL = {
  icono: 'person_outline',
  etiqueta: 'Perfil',
  alPresionar: () => void abrirRuta('/perfil'),
}

/** The top bar of the first tab: whose shop this is, where it sells, how it stands with the cloud, and who is in. */
export const BarraSuperiorShell = observer(() => {
  const salir = haySalida()
    ? [
        {
          icono: 'logout',
          etiqueta: 'Salir',
          explicacion: teclado.hayTeclado ? 'Cerrar sesión (Ctrl+Shift+L)' : 'Cerrar sesión',
          alPresionar: () => void bloqueoRapido(),
        },
      ]
    : []
  const otraEmpresa = accionCambiarEmpresa()
  const variasSucursales = buscar('ListaSucursales').activas.length > 1
  const hayPerfil = paginaLista('/perfil')
  // Beside a branch on a phone its button would leave the shop's name half a word.
  const perfilEnMenu = !useCabenEtiquetas() && variasSucursales
  return (
    <EncabezadoPagina
      fondo={tinteBarraSync()}
      tituloPropio={<MarcaNegocio />}
      acciones={
        <>
          <SelectorSucursal />
          <ChipRedLocal />
          <IndicadorSync />
          {hayPerfil && !perfilEnMenu && <BotonPerfil />}
          <BotonesEncabezado
            // A menu for one of them takes the room of its button; where branches are chosen, the name needs all there is.
            enLinea={variasSucursales ? 0 : salir.length || otraEmpresa ? 2 : 3}
            acciones={[
              hayPerfil && perfilEnMenu && PERFIL,
              { ...AYUDA, enMenu: false },
              haySoporte() && SOPORTE,
              {
                icono: 'settings_outlined',
                etiqueta: 'Configuración',
                alPresionar: () => void abrirRuta('/configuracion'),
              },
              otraEmpresa,
              ...salir,
            ]}
          />
        </>
      }
    />
  )
})
