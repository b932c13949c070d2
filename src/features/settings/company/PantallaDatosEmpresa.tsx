import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { perfilActual } from '#nav/access/permisos'
import { useAtajos } from '#nav/keyboard/AmbitoAtajos'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { Boton } from '#ui/campos/Boton'
import { CampoTexto, type PropsCampoTexto } from '#ui/campos/CampoTexto'
import { enfocarSiguiente } from '#ui/campos/enfocarSiguiente'
import { telefonoLocal } from '#ui/campos/leerTelefono'
import { mostrarCampoInvalido } from '#ui/campos/mostrarCampoInvalido'
import { CajaAviso } from '#ui/dialogos/CajaAviso'
import { BarraAccionesInferior } from '#ui/paginas/BarraAccionesInferior'
import { EncabezadoPagina } from '#ui/paginas/EncabezadoPagina'
import { MarcoResaltado } from '#ui/paginas/MarcoResaltado'
import { RejillaAjustes } from '#ui/paginas/RejillaAjustes'
import { SeccionAjustes } from '#ui/paginas/SeccionAjustes'
import { FilaOpcion } from '../FilaOpcion'
import { type CampoEmpresa, ControladorDatosEmpresa } from './ControladorDatosEmpresa'
import { TarjetaLogo } from './TarjetaLogo'

type Datos = { datos: ControladorDatosEmpresa }

interface PropsCampo extends Datos, Omit<PropsCampoTexto, 'valor' | 'alCambiar' | 'error' | 'soloLectura'> {
  campo: CampoEmpresa
}

const Campo = observer(({ datos, campo, pista, ...campoTexto }: PropsCampo) => {
  const error = datos.error?.campo === campo ? datos.error.mensaje : undefined
  return (
    <MarcoResaltado clave={campo} resaltado={Boolean(error)}>
      <CampoTexto
        {...campoTexto}
        pista={datos.puedeEditar ? pista : ''}
        valor={datos.textos[campo]}
        alCambiar={texto => datos.cambiar(campo, texto)}
        error={error}
        soloLectura={!datos.puedeEditar}
      />
    </MarcoResaltado>
  )
})

/** Two fields side by side where the page is wide. */
const Par = styled('div')({
  display: 'grid',
  gap: 12,
  '@media (min-width: 980px)': { gridTemplateColumns: '1fr 1fr' },
})

const Contacto = ({ datos }: Datos) => (
  <SeccionAjustes
    titulo="Contacto y dirección"
    icono="contact_phone_outlined"
    subtitulo="Aparecen en el encabezado de tickets y cotizaciones."
  >
    <Par>
      <Campo
        datos={datos}
        campo="telefonoEmpresa"
        etiqueta="Teléfono"
        pista="10 dígitos (ej. 3312345678)"
        tipo="telefono"
        filtro={telefonoLocal}
      />
      <Campo datos={datos} campo="emailEmpresa" etiqueta="Email" pista="ventas@minegocio.mx" tipo="correo" />
    </Par>
    <Campo
      datos={datos}
      campo="direccionEmpresa"
      etiqueta="Dirección"
      pista="Calle, número, colonia, ciudad, estado"
      lineas={2}
      lineasMaximas={3}
    />
    <Campo datos={datos} campo="webEmpresa" etiqueta="Sitio web" pista="www.minegocio.mx" tipo="web" />
  </SeccionAjustes>
)

const CUENTAS = {
  Normal: {
    titulo: 'Cuenta bancaria normal',
    icono: 'account_balance_outlined',
    subtitulo: 'Datos para transferencias sin factura fiscal.',
    titular: 'Beneficiario / titular',
    rfc: 'RFC (opcional)',
  },
  Fiscal: {
    titulo: 'Cuenta bancaria fiscal',
    icono: 'receipt_outlined',
    subtitulo: 'Datos para transferencias con factura / razón social.',
    titular: 'Razón social / titular',
    rfc: 'RFC (recomendado)',
  },
} as const

const LARGO_CLABE = 18

const Cuenta = observer(({ datos, tipo }: Datos & { tipo: keyof typeof CUENTAS }) => {
  const { titular, rfc, ...cabeza } = CUENTAS[tipo]
  const { length: clabe } = datos.textos[`clabe${tipo}`]
  return (
    <SeccionAjustes {...cabeza}>
      <Campo datos={datos} campo={`banco${tipo}`} etiqueta="Banco" pista="Nombre del banco" />
      <Campo datos={datos} campo={`titular${tipo}`} etiqueta="Titular" pista={titular} />
      <Par>
        <Campo
          datos={datos}
          campo={`clabe${tipo}`}
          etiqueta="CLABE"
          pista="18 dígitos"
          tipo="cifras"
          maximo={LARGO_CLABE}
          ayuda={clabe > 0 && clabe < LARGO_CLABE && `Lleva 18 dígitos; van ${clabe}.`}
        />
        <Campo datos={datos} campo={`cuenta${tipo}`} etiqueta="Cuenta" pista="Número de cuenta (opcional)" />
      </Par>
      <Campo
        datos={datos}
        campo={`rfc${tipo}`}
        etiqueta="RFC"
        pista={rfc}
        mayusculas="todas"
        maximo={13}
        sinCorreccion
      />
    </SeccionAjustes>
  )
})

/** Who the shop is on its tickets and quotes, and where its customers send their money. */
export default observer(function PantallaDatosEmpresa() {
  const datos = useControlador('ControladorDatosEmpresa', () => new ControladorDatosEmpresa())
  const formulario = useRef<HTMLDivElement>(null)
  const { puedeEditar } = datos
  const guardar = async () => {
    await datos.guardar()
    if (datos.error) mostrarCampoInvalido(datos.error.campo)
  }
  useAtajos(
    10,
    [
      { tecla: 'F2', accion: guardar, etiqueta: 'Guardar datos' },
      {
        tecla: 'Enter',
        accion: () => enfocarSiguiente(formulario.current) || guardar(),
        etiqueta: 'Siguiente campo',
        alEscribir: true,
        enBarra: false,
      },
    ],
    { titulo: 'Datos de empresa', activo: puedeEditar },
  )
  return (
    <div ref={formulario} style={{ display: 'contents' }}>
      <RejillaAjustes
        peso1={11}
        peso2={10}
        encabezado={<EncabezadoPagina titulo="Datos de empresa" icono="storefront_outlined" />}
        introduccion={
          !puedeEditar && (
            <CajaAviso tono="aviso">
              Tu usuario ({perfilActual().rol || 'tu rol'}) solo puede consultar estos datos. Para editarlos,
              inicia sesión como administrador.
            </CajaAviso>
          )
        }
        columna1={
          <>
            <SeccionAjustes
              titulo="Identidad y logotipo"
              icono="storefront_outlined"
              subtitulo="Se muestra en la barra superior, tickets PDF y cotizaciones."
            >
              <Campo
                datos={datos}
                campo="nombreEmpresa"
                etiqueta="Nombre del negocio"
                pista="Nombre comercial"
                requerido
              />
              <TarjetaLogo datos={datos} />
            </SeccionAjustes>
            <Contacto datos={datos} />
          </>
        }
        columna2={
          <>
            <Cuenta datos={datos} tipo="Normal" />
            <Cuenta datos={datos} tipo="Fiscal" />
            {paginaLista('/configuracion-sat') && (
              <SeccionAjustes titulo="Compartir y facturación" icono="share_outlined">
                <FilaOpcion
                  icono="receipt_long_outlined"
                  titulo="SAT y facturación CFDI"
                  detalle="Serie, CSD y claves CFDI se configuran en ese módulo."
                  alPresionar={() => abrirRuta('/configuracion-sat')}
                />
              </SeccionAjustes>
            )}
          </>
        }
        barra={
          <BarraAccionesInferior>
            {puedeEditar && (
              <Boton
                variante="relleno"
                icono="save_outlined"
                etiqueta="Guardar datos"
                alPresionar={guardar}
              />
            )}
          </BarraAccionesInferior>
        }
      />
    </div>
  )
})
