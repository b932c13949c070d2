/*
 * Lays out the terms as plain text without state: use and updates first, then privacy under a
 * line. The privacy wording comes from the help module, so a change there shows here too; agreeing
 * is left to the dialog around it.
 */
import { LoQueEnviamos, POR_QUE_ENVIAMOS } from '#system/help/privacy/LoQueEnviamos'

const parrafo = { margin: '0 0 12px' }
/**
 * Takes over the margin of `parrafo`, so both kinds of paragraph keep the same spacing.
 */
const chico = { ...parrafo, fontSize: 13.5 }

/** What one agrees to with the terms of use. */
export const TextoTerminos = () => (
  <>
    <p style={parrafo}>
      Tiendora es el software oficial de punto de venta para tu negocio. Lo que capturas es tuyo y se guarda
      en este equipo. Tú decides tus precios, impuestos y comprobantes, y cuidas tus contraseñas y respaldos.
    </p>
    <p style={chico}>
      La actualización se descarga desde los servidores de Tiendora. Al continuar aceptas sustituir esta
      instalación por la versión indicada. Si hay mucha demanda, tu descarga entra en cola y te avisamos
      cuando esté lista.
    </p>
    <hr style={{ border: 0, borderTop: '1px solid', opacity: 0.2, margin: '16px 0' }} />
    <h3 style={{ margin: '0 0 6px', fontSize: 15 }}>Privacidad</h3>
    <p style={chico}>{POR_QUE_ENVIAMOS}</p>
    <LoQueEnviamos />
  </>
)
