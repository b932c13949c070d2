/*
 * Lays out the company data in two columns around a single form object, which the fields share
 * through their de prop. The name, contact and address stand in the first column, the two bank
 * accounts and the ways to share them in the second. Texts wait in the form until the save bar
 * stores them, whereas the logo card works on the preferences directly. While the page is mounted,
 * the form also follows what changes on this device from elsewhere.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { perfilActual } from '#nav/access/permisos'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Par } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { useFormulario } from '#ui/forms/useFormulario'
import { Ajuste } from '#ui/pages/Ajuste'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { IconoWhatsApp } from '#ui/text/IconoWhatsApp'
import { FilaOpcion } from '../FilaOpcion'
import { NOMBRES_AJUSTES } from '../nombresAjustes'
import { fallaClabe, LARGO_CLABE } from './cuentaTransferencia'
import { enviarDatosTransferencia } from './enviarDatosTransferencia'
import { type FormularioEmpresa, nuevoFormularioEmpresa, seguirEmpresa } from './formularioEmpresa'
import { NegociosCuenta } from './NegociosCuenta'
import { TarjetaLogo } from './TarjetaLogo'

type De = { de: FormularioEmpresa }

/**
 * Needs no observer, as it reads nothing from the form itself and only passes it on to the fields.
 */
const Contacto = ({ de }: De) => (
  <Seccion
    titulo="Contacto y dirección"
    icono="contact_phone_outlined"
    subtitulo="Aparecen en el encabezado de tickets y cotizaciones."
  >
    <Par>
      <Campo
        de={de}
        campo="telefonoEmpresa"
        etiqueta={NOMBRES_AJUSTES.telefono}
        pista="10 dígitos (ej. 3312345678)"
        tipo="telefono"
      />
      <Campo
        de={de}
        campo="emailEmpresa"
        etiqueta={NOMBRES_AJUSTES.correo}
        pista="ventas@minegocio.mx"
        tipo="correo"
      />
    </Par>
    <Campo
      de={de}
      campo="direccionEmpresa"
      etiqueta={NOMBRES_AJUSTES.direccion}
      pista="Calle, número, colonia, ciudad, estado"
      lineas={2}
      deCorrido
      lineasMaximas={3}
    />
    <Campo
      de={de}
      campo="webEmpresa"
      etiqueta={NOMBRES_AJUSTES.sitio_web}
      pista="www.minegocio.mx"
      tipo="web"
    />
  </Seccion>
)

/**
 * The keys are also the endings of the form's field names, capital included, so renaming one
 * breaks the fields of that account. The entries titular and rfc are hints shown inside fields,
 * not their labels.
 */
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

/**
 * One component serves both accounts by building the field names from tipo: Fiscal gives
 * bancoFiscal, titularFiscal, clabeFiscal and so on. It reads the CLABE while drawing, hence the
 * observer, so that the help below that field can keep up with the typing.
 */
const Cuenta = observer(({ de, tipo }: De & { tipo: keyof typeof CUENTAS }) => {
  // The two hints are taken out because the rest is spread into Seccion as its props. A further
  // text added to CUENTAS must be taken out here too, unless Seccion is meant to get it.
  const { titular, rfc, ...cabeza } = CUENTAS[tipo]
  // The CLABE's help only informs: an empty one says nothing, four digits give «Lleva 18 dígitos;
  // van 4.», and a full one is tested by its last digit. The form's own check looks at name and
  // phone alone, so a doubtful CLABE can still be saved, but it holds back the sheet for
  // customers.
  return (
    <Seccion {...cabeza}>
      <Campo de={de} campo={`banco${tipo}`} etiqueta="Banco" pista="Nombre del banco" />
      <Campo de={de} campo={`titular${tipo}`} etiqueta="Titular" pista={titular} />
      <Par>
        <Campo
          de={de}
          campo={`clabe${tipo}`}
          etiqueta="CLABE"
          pista="18 dígitos"
          tipo="cifras"
          maximo={LARGO_CLABE}
          ayuda={fallaClabe(de.datos[`clabe${tipo}`])}
        />
        <Campo de={de} campo={`cuenta${tipo}`} etiqueta="Cuenta" pista="Número de cuenta (opcional)" />
      </Par>
      <Campo de={de} campo={`rfc${tipo}`} etiqueta="RFC" pista={rfc} tipo="rfc" />
    </Seccion>
  )
})

/** Who the shop is on its tickets and quotes, and where its customers send their money. */
export default observer(function PantallaDatosEmpresa() {
  const de = useControlador('FormularioEmpresa', nuevoFormularioEmpresa)
  // The function that seguirEmpresa returns becomes the cleanup of the effect, so the following
  // ends when the page goes or the form is replaced.
  useEffect(() => seguirEmpresa(de), [de])
  const { puedeEditar } = de
  const { marco, guardar, salir } = useFormulario(de, {
    etiqueta: 'Guardar datos',
    titulo: 'Datos de empresa',
    // The form starts afresh from the data handed over here, so that what has just been saved
    // becomes its new starting point, and only then is the user told.
    alGuardar: datos => {
      de.reiniciar(datos)
      mostrarAviso('Datos empresa', 'Datos guardados correctamente')
    },
  })
  // Somebody without the permission still sees the whole page, with a notice on top that names his
  // role, or «tu rol» where the role is empty. The WhatsApp row gets the form's current data, so
  // it sends what is typed, saved or not. The SAT row appears only where paginaLista accepts that
  // route.
  return (
    <PaginaColumnas
      titulo="Datos de empresa"
      icono="storefront_outlined"
      marco={marco}
      peso1={11}
      peso2={10}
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
          <NegociosCuenta
            titulo="Negocio activo"
            subtitulo="Aquí cambias los datos del que está abierto. Toca otro para cambiarte a él."
          />
          <Seccion
            titulo="Identidad y logotipo"
            icono="storefront_outlined"
            subtitulo="Se muestra en la barra superior, tickets PDF y cotizaciones."
          >
            <Campo
              de={de}
              campo="nombreEmpresa"
              etiqueta={NOMBRES_AJUSTES.nombre_comercial}
              pista="Nombre comercial"
              requerido
            />
            <TarjetaLogo />
          </Seccion>
          <Contacto de={de} />
        </>
      }
      columna2={
        <>
          <Cuenta de={de} tipo="Normal" />
          <Cuenta de={de} tipo="Fiscal" />
          <Seccion titulo="Compartir y facturación" icono="share_outlined">
            <Ajuste nombre="datosTransferencia">
              <FilaOpcion
                inicio={<IconoWhatsApp tamano={22} />}
                titulo="Enviar datos de transferencia por WhatsApp"
                detalle="Una hoja con tu cuenta, para el chat de un cliente."
                alPresionar={() => enviarDatosTransferencia(de.datos)}
              />
            </Ajuste>
            {paginaLista('/configuracion-sat') && (
              <FilaOpcion
                icono="receipt_long_outlined"
                titulo="SAT y facturación CFDI"
                detalle="Serie, CSD y claves CFDI se configuran en ese módulo."
                alPresionar={() => abrirRuta('/configuracion-sat')}
              />
            )}
          </Seccion>
        </>
      }
      barra={
        <BarraGuardar guardar={guardar} salir={salir} etiqueta="Guardar datos" puedeEditar={puedeEditar} />
      }
    />
  )
})
