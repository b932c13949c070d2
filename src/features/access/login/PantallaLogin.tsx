import Card from '@mui/material/Card'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type MouseEvent, useEffect } from 'react'
import { leerObjeto, leerTexto } from '#data/database/valores'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { porTema } from '#ui/porTema'
import { Icono } from '#ui/text/Icono'
import { EnlaceLegal } from '../legal/EnlaceLegal'
import { ControladorLogin } from './ControladorLogin'
import { FormularioLogin } from './FormularioLogin'
import { IndicadorConexion } from './IndicadorConexion'
import { textoModo } from './modosLogin'

const Marco = styled('main')(
  porTema(({ palette }) => ({
    flex: 1,
    minHeight: 0,
    display: 'flex',
    '& .marca': { display: 'none' },
    '& .lado': { flex: 1, overflowY: 'auto', display: 'flex', flexDirection: 'column', padding: 16 },
    '& .tarjeta': {
      width: '100%',
      maxWidth: 460,
      // Where it is higher than the page one scrolls to its last button.
      flexShrink: 0,
      margin: 'auto',
      padding: 20,
      display: 'grid',
      gap: 14,
    },
    '& .cabeza': { textAlign: 'center' },
    '& .cabeza .icono': { color: palette.primary.main },
    '& h2': { margin: '4px 0 0', fontSize: 20 },
    '& .explica': { margin: 0, fontSize: 14, color: palette.text.secondary, textAlign: 'center' },
    '@media (min-width: 980px)': {
      '& .marca': {
        flex: 1,
        display: 'grid',
        placeContent: 'center',
        textAlign: 'center',
        background: palette.marca.suave,
        color: palette.marca.enSuave,
        '& strong': { fontSize: 34 },
      },
    },
  })),
)

/** Whoever clicks beside the field, or on her own name, and types her PIN comes in all the same. */
function conservarFoco(evento: MouseEvent) {
  // On a phone that is how one puts the keyboard away.
  if (teclado.hayTeclado && !(evento.target as Element).closest('input, button, label, a'))
    evento.preventDefault()
}

/** On a phone the program's name stands nowhere else. */
const Titulo = () => (
  <>
    <span className="loseta">
      <Icono nombre="storefront_rounded" tamano={17} />
    </span>
    <h1>
      Tiendora <small style={{ display: 'block', fontSize: 13, fontWeight: 400 }}>Acceso de usuarios</small>
    </h1>
  </>
)

/** The entrance. */
export default observer(function PantallaLogin() {
  const { argumentos } = useRuta()
  const { vincular, pinOlvidado, negocio } = leerObjeto(argumentos)
  // What is open belongs to whoever works here now; it is put away before somebody else comes in.
  useEffect(() => {
    if (navegador.pila.length > 1) void limpiarYAbrirRuta('/auth-usuarios', { argumentos })
  }, [argumentos])
  const login = useControlador(
    'ControladorLogin',
    () => new ControladorLogin(vincular === true, pinOlvidado === true, leerTexto(negocio)),
  )
  return (
    <>
      <EncabezadoPagina
        tituloPropio={<Titulo />}
        aviso={login.modos.modoNube && <IndicadorConexion login={login} />}
      />
      <Marco onMouseDown={conservarFoco}>
        <div className="marca" aria-hidden>
          <strong>Tiendora</strong>
          <span>Todo en un solo lugar.</span>
        </div>
        <div className="lado">
          <Card className="tarjeta">
            <div className="cabeza">
              <Icono nombre="storefront_rounded" tamano={44} />
              <h2>{login.modos.modoPin ? 'Entra a Tiendora' : 'Inicia sesión'}</h2>
            </div>
            <p className="explica">{textoModo(login.modos, login.pinOlvidado, login.haciaNegocio?.nombre)}</p>
            <FormularioLogin login={login} />
            <EnlaceLegal etiqueta="Términos y aviso de privacidad" />
          </Card>
        </div>
      </Marco>
    </>
  )
})
