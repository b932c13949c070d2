/*
 * Draws the quick form for a new customer, with who he is in one card and his optional invoice
 * data in the other. The fields of both cards read and write one shared form, made by
 * `nuevaAltaRapida`, which also checks and saves it. `useFormulario` ties that form to the window
 * and gives the handlers for saving and leaving. When a customer is saved, `cerrar` takes him back
 * to whoever opened the window; leaving calls it with nothing.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { esPublicoEnGeneral } from '#business/customer/datosFiscales'
import { useControlador } from '#nav/routes/pagina'
import { ModalPantallaCompleta } from '#ui/dialogs/ModalPantallaCompleta'
import { Boton } from '#ui/fields/Boton'
import { CampoTelefono } from '#ui/fields/CampoTelefono'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { useFormulario } from '#ui/forms/useFormulario'
import { TarjetaSeccion } from '#ui/pages/TarjetaSeccion'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { Icono } from '#ui/text/Icono'
import { escribirRfc } from '../escribirRfc'
import { TituloYNombre } from '../TituloYNombre'
import { nuevaAltaRapida, precargarPublicoGeneral } from './nuevaAltaRapida'

/**
 * The layout follows the room inside the window, not the width of the screen. From 860 px on the
 * two cards stand side by side, 6 to 5. Each `.campos` is a container of its own, so the RFC and
 * the postal code share a row by the width of their card. That width is measured inside the
 * padding: 328 px there are 360 px with the 16 on both sides.
 */
const Cuerpo = styled('div')(({ theme: { palette } }) => ({
  containerType: 'inline-size',
  '& .entrada': { display: 'flex', gap: 12, margin: '4px 0 14px' },
  '& .entrada::before': { content: '""', width: 4, borderRadius: 2, background: palette.marca.acento },
  '& h2': { margin: 0 },
  '& p': { margin: 0, fontSize: 13.5, color: palette.text.secondary },
  '& .entrada h2': { fontSize: 17 },
  '& .secciones': { display: 'grid', gap: 14, alignItems: 'start' },
  '@container (min-width: 860px)': { '& .secciones': { gridTemplateColumns: '6fr 5fr' } },
  '& .campos': { containerType: 'inline-size', display: 'grid', gap: 14, padding: 16 },
  '& .par': { display: 'grid', gap: 10, alignItems: 'start' },
  '@container (min-width: 328px)': { '& .fiscal': { gridTemplateColumns: '3fr 2fr' } },
  '& .publico': {
    display: 'flex',
    gap: 8,
    padding: '10px 12px',
    borderRadius: 12,
    background: palette.marca.suave,
    color: palette.marca.enSuave,
    fontSize: 13.5,
    fontWeight: 600,
  },
}))

/**
 * Takes the free room of the bar and so pushes the buttons to its end. On a narrow screen it goes
 * away, and the buttons fill the bar instead.
 */
const Pista = styled('span')(({ theme: { palette, breakpoints } }) => ({
  flex: 1,
  alignSelf: 'center',
  fontSize: 13,
  color: palette.text.secondary,
  [breakpoints.down('sm')]: { display: 'none' },
}))

// On a phone the main button is twice as wide as the other.
const Botones = styled('div')(({ theme: { breakpoints } }) => ({
  display: 'flex',
  gap: 8,
  [breakpoints.down('sm')]: { flex: 1, '& > *': { flex: 1 }, '& > :last-child': { flex: 2 } },
}))

interface PropsAlta {
  /**
   * Becomes the first value of the alias, in capitals.
   */
  texto?: string
  /**
   * Moves the first focus from the alias to the credit; it doesn't make a credit obligatory.
   */
  aCredito?: boolean
  cerrar: (cliente?: Cliente) => void
}

/**
 * The type of the form isn't exported by its module, so it is taken from what `nuevaAltaRapida`
 * returns.
 */
interface PropsParte {
  de: ReturnType<typeof nuevaAltaRapida>
}

/**
 * Of alias and credit just one asks for the focus, as both depend on the same `aCredito`. The
 * telephone needs two values of the form: the number, which `MarcoDeCampo` supplies, and the
 * country, which is read and written here. The number is checked against that country, so both
 * have to live in the same form.
 */
const Identidad = observer(({ de, aCredito }: PropsParte & { aCredito: boolean }) => (
  <TarjetaSeccion
    icono="person_outlined"
    titulo="Identidad del cliente"
    accesorio={<EtiquetaEstado texto="Requerido" activa />}
    cuerpo={
      <div className="campos">
        <Campo
          de={de}
          campo="alias"
          etiqueta="Alias"
          requerido
          pista="Como lo conocemos"
          icono="badge_outlined"
          mayusculas="todas"
          autoFocus={!aCredito}
        />
        <TituloYNombre de={de} />
        <MarcoDeCampo de={de} campo="telefono">
          {campo => (
            <CampoTelefono {...campo} pais={de.datos.pais} alCambiarPais={pais => de.cambiar('pais', pais)} />
          )}
        </MarcoDeCampo>
        <Campo
          de={de}
          campo="credito"
          etiqueta="Crédito otorgado"
          pista="0"
          icono="account_balance_wallet_outlined"
          tipo="dinero"
          autoFocus={aCredito}
          ayuda="Límite de crédito inicial en pesos (0 = sin crédito)"
        />
      </div>
    }
  />
))

/**
 * The green light for the general public is worked out from the current data on each render, not
 * set by the button. It therefore also appears when the same data is typed by hand, and goes away
 * once it no longer fits. The RFC is written through `escribirRfc` instead of straight into its
 * field, so a change to how it is typed belongs there. Prefilling is closed during a save, so the
 * data doesn't change under it.
 */
const ParaFacturar = observer(({ de }: PropsParte) => (
  <TarjetaSeccion
    icono="receipt_long_outlined"
    titulo="Datos para facturar"
    accesorio={<EtiquetaEstado texto="Opcional" />}
    cuerpo={
      <div className="campos">
        <p>
          Se capturan aparte: puedes facturar a nombre de otra persona u organización. Requeridos al timbrar
          CFDI.
        </p>
        <div>
          <Boton
            variante="texto"
            icono="groups_outlined"
            etiqueta="Precargar público en general"
            deshabilitado={de.guardando}
            alPresionar={() => precargarPublicoGeneral(de)}
          />
        </div>
        {esPublicoEnGeneral(de.datos) && (
          <div className="publico" role="status">
            <Icono nombre="verified_outlined" tamano={20} />
            Público en general · Régimen 616 · Uso S01 · C.P. de la empresa
          </div>
        )}
        <Campo
          de={de}
          campo="nombreFacturacion"
          etiqueta="Nombre a facturar (opcional)"
          pista="Nombre / razón social receptor CFDI"
          icono="business_outlined"
          mayusculas="todas"
        />
        <div className="par fiscal">
          <Campo
            de={de}
            campo="rfc"
            alCambiar={rfc => escribirRfc(de, rfc)}
            etiqueta="RFC (opcional)"
            pista="XAXX010101000"
            tipo="rfc"
          />
          <Campo
            de={de}
            campo="codigoPostal"
            etiqueta="CP fiscal (opcional)"
            pista="5 dígitos"
            tipo="cifras"
            maximo={5}
          />
        </div>
      </div>
    }
  />
))

/** Adds a customer from wherever one is being chosen; the alias alone is enough. */
export const ModalAltaRapidaCliente = observer(({ texto, aCredito = false, cerrar }: PropsAlta) => {
  // `texto` only matters when the form is made; after that the alias belongs to the form.
  const de = useControlador('FormularioAltaRapida', () => nuevaAltaRapida(texto))
  // Read here, in an observer, so that both buttons of the bar follow the save: one is disabled
  // and the other shows that it is busy.
  const { guardando } = de
  const { marco, guardar, salir } = useFormulario(de, {
    alGuardar: cerrar,
    // Wrapped so that no argument gets through: `cerrar` would take it for a saved customer.
    cerrar: () => cerrar(),
    etiqueta: 'Guardar cliente',
    titulo: 'Alta rápida de cliente',
  })

  // The window's own way out and "Cancelar" both use `salir` from the form's hook. A new way to
  // close should do so too, rather than call `cerrar` directly.
  return (
    <ModalPantallaCompleta
      titulo="Alta rápida de cliente"
      icono="person_add_alt_1_rounded"
      ancho={1020}
      cerrar={salir}
      barra={
        <>
          <Pista>* Campo obligatorio · F2 o Ctrl+S para guardar</Pista>
          <Botones>
            <Boton variante="texto" etiqueta="Cancelar" deshabilitado={guardando} alPresionar={salir} />
            <Boton
              variante="relleno"
              icono="check"
              etiqueta="Guardar cliente"
              ocupado={guardando}
              alPresionar={guardar}
            />
          </Botones>
        </>
      }
    >
      <Cuerpo ref={marco}>
        <div className="entrada">
          <div>
            <h2>Nuevo cliente</h2>
            <p>
              Captura al menos el alias para registrarlo y usarlo al instante. Los datos fiscales son
              opcionales.
            </p>
          </div>
        </div>
        <div className="secciones">
          <Identidad de={de} aCredito={aCredito} />
          <ParaFacturar de={de} />
        </div>
      </Cuerpo>
    </ModalPantallaCompleta>
  )
})
