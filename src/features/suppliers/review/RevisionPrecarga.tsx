/*
 * Puts a supplier's document on screen for correction before its lines pass into the goods
 * receipt. The exported component obtains one `ControladorRevisionPrecarga`, and the header data,
 * the supplier choice, the duplicate notice and the line cards all read from that controller and
 * send their changes back to it. Applying hands `revision.resultado` to `cerrar`, and that happens
 * only while `revision.falta` names nothing. Until then the footer tells how many lines are
 * pending and leads to the next of them.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { proveedoresDisponibles } from '#business/supplier/proveedoresDisponibles'
import type { ResultadoRevisionPrecarga } from '#business/supplier/recepcion'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { elegirFecha } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { contar } from '#ui/lists/NombreRegistros'
import { Seccion } from '#ui/pages/Seccion'
import { usePantallaAncha } from '#ui/pantalla'
import { porTema } from '#ui/porTema'
import { BotonEscanear } from '#ui/scanner/BotonEscanear'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { abrirFormularioProveedor } from '../form/FormularioProveedor'
import type { BorradorPrecarga } from './borradorPrecarga'
import { ControladorRevisionPrecarga } from './ControladorRevisionPrecarga'
import type { DocumentoCompra } from './DocumentoCompra'
import { TarjetaLineaPrecarga } from './TarjetaLineaPrecarga'

export interface PropsRevision {
  documento: DocumentoCompra
  idProveedor?: string
  borrador?: BorradorPrecarga
  /**
   * Gets the result when the review is applied. The parameter is optional, so a call without it
   * means that nothing is to be taken over.
   */
  cerrar: (resultado?: ResultadoRevisionPrecarga) => void
}

/**
 * The `minHeight: 0` entries let the flex children shrink below their content, so that the data
 * column and the list scroll inside the page instead of stretching it. The fixed 360px and the own
 * scrollbar hold only for `.datos` directly under `.cuerpo`, which is the wide layout. On a narrow
 * screen the same block sits in the list's heading and scrolls with the lines. Below `sm` only
 * buttons directly in the footer take a full row; the one inside the status text keeps its size.
 */
const Marco = styled('div')(
  porTema(({ palette, breakpoints }) => ({
    flex: '1 1 0',
    minHeight: 0,
    display: 'flex',
    flexDirection: 'column',
    '& > .cuerpo': {
      flex: '1 1 0',
      minHeight: 0,
      display: 'flex',
      flexDirection: 'row',
      gap: 14,
      padding: 12,
    },
    '& .datos': { display: 'flex', flexDirection: 'column', gap: 10, minWidth: 0, paddingBottom: 10 },
    '& .cuerpo > .datos': { flex: '0 0 360px', overflowY: 'auto' },
    '& .lineas': { flex: '1 1 0', display: 'flex', minWidth: 0, minHeight: 0 },
    // As many as the paper has lines: whoever counts them sees whether all were read.
    '& .cuantas': { margin: 0, padding: '0 2px 6px', fontSize: 15 },
    '& .par': { display: 'grid', gridTemplateColumns: '1fr auto', alignItems: 'end', gap: 8 },
    '& > footer': {
      display: 'flex',
      flexWrap: 'wrap',
      alignItems: 'center',
      justifyContent: 'space-between',
      gap: '4px 16px',
      padding: '8px 16px',
      borderTop: `1px solid ${palette.divider}`,
      background: palette.background.paper,
      fontVariantNumeric: 'tabular-nums',
      [breakpoints.down('sm')]: { '& > button': { flex: '1 0 100%' } },
    },
  })),
)

type DeRevision = { revision: ControladorRevisionPrecarga }

/**
 * The button for a new supplier is there only while none is chosen, so it goes away as soon as
 * `elegirProveedor` has set one.
 */
const Proveedor = observer(({ revision }: DeRevision) => {
  const { proveedorTexto, rfcEmisor = '' } = revision.documento
  const crear = async () => {
    // The form starts with what was read from the paper, the name in capitals. If it ends without
    // a supplier, the review stays as it was.
    const nuevo = await abrirFormularioProveedor({ nombre: proveedorTexto.toUpperCase(), rfc: rfcEmisor })
    if (!nuevo) return
    revision.elegirProveedor(nuevo.idUuid)
    mostrarAviso('Proveedor', `${nuevo.nombre} dado de alta`)
  }
  return (
    <>
      <Desplegable
        etiqueta="Proveedor"
        pista="Elige el proveedor"
        valor={revision.idProveedor || undefined}
        opciones={buscar('ListaProveedores').opcionesCon(revision.idProveedor)}
        alCambiar={revision.elegirProveedor}
      />
      {!revision.idProveedor && (
        <Boton
          variante="tonal"
          icono="person_add_alt_1"
          etiqueta={proveedorTexto ? `Crear proveedor "${proveedorTexto}"` : 'Crear proveedor'}
          alPresionar={crear}
        />
      )}
    </>
  )
})

/**
 * One constant for two uses: `paginaLista` is asked about this route before the button is drawn,
 * and the button then opens the same route.
 */
const DETALLE = '/detalle-ingreso-mercancia'
const dia = (fecha?: Date) => (fecha ? fechaCorta(fecha) : 'Sin fecha')

/**
 * An invoice with the same fiscal folio goes before one that only shares number and supplier. If
 * both are found, the date, the link and the red tone belong to the first. The second is only a
 * warning, because the same number may stand on another invoice.
 */
const Duplicada = observer(({ revision }: DeRevision) => {
  const { yaCapturada, mismoFolio, documento } = revision
  const anterior = yaCapturada ?? mismoFolio
  if (!anterior) return null
  return (
    <CajaAviso tono={yaCapturada ? 'error' : 'aviso'}>
      {yaCapturada
        ? `Esta factura (folio fiscal) ya se capturó el ${dia(anterior.fecha)}. No se podrá guardar otra vez.`
        : `Ya capturaste el folio ${documento.folio} de este proveedor el ${dia(anterior.fecha)}.`}
      {paginaLista(DETALLE) && (
        <Boton
          variante="texto"
          etiqueta="Ver ingreso"
          alPresionar={() => abrirRuta(DETALLE, { consulta: { id: anterior.idUuid } })}
        />
      )}
    </CajaAviso>
  )
})

/**
 * Drawn either beside the list or in its heading, depending on the width of the screen. The values
 * it shows come from the controller, so both places show the same state.
 */
const Datos = observer(({ revision }: DeRevision) => {
  const { documento, diferencia, fecha } = revision
  const { proveedorTexto, rfcEmisor, total, retenido = 0 } = documento
  // Parts that were not read come out as an empty or false value and are dropped by
  // `filter(Boolean)` before the rest is joined. With a name, no RFC, a total of 116 and nothing
  // retained, only the name and the total are left. A total of 0 is left out in the same way.
  const leido = [
    proveedorTexto,
    rfcEmisor && `RFC ${rfcEmisor}`,
    total && `Total doc. ${formatearDinero(total)}`,
    retenido > 0 && `Retenciones ${formatearDinero(retenido)}`,
  ]
  // No later day than today can be asked for. What the dialog gives is passed on without a check,
  // so an answer without a date is left to `revision.cambiarFecha`.
  const cambiarFecha = async () =>
    revision.cambiarFecha(await elegirFecha({ inicial: fecha, hasta: new Date() }))
  // Supplier and credit appear only where `proveedoresDisponibles()` allows them, and credit stays
  // disabled until a supplier is chosen, since the debt needs somebody to be owed to. The
  // difference is tested against `undefined` and not for being truthy: whether one is worth
  // telling is decided in the controller, not here.
  return (
    <div className="datos">
      <small>
        Corrige lo que no coincida. Al aplicar, las líneas pasan al formulario de ingreso y ahí guardas como
        siempre.
      </small>
      <Seccion
        titulo={`Leído con ${documento.nombreMotor}`}
        icono="auto_awesome"
        subtitulo={leido.filter(Boolean).join(' · ')}
      >
        {(documento.archivos ?? 0) > 0 && (
          <small>
            Se guardará el original ({contar(documento.archivos!, ['archivo', 'archivos'])}) junto con el
            ingreso.
          </small>
        )}
        {documento.advertencias.map(advertencia => (
          <CajaAviso key={advertencia} tono="aviso">
            {advertencia}
          </CajaAviso>
        ))}
        <Duplicada revision={revision} />
        {proveedoresDisponibles() && <Proveedor revision={revision} />}
        <div className="par">
          <CampoTexto
            etiqueta="Referencia / folio"
            valor={revision.referencia}
            alCambiar={revision.cambiarReferencia}
          />
          <Boton icono="calendar_month" etiqueta={dia(fecha)} alPresionar={cambiarFecha} />
        </div>
        <Interruptor
          etiqueta="Registrar costos con IVA"
          detalle={
            documento.preciosIncluyenIva
              ? 'El documento trae precios con IVA. Apágalo para guardar el costo sin IVA.'
              : 'El documento trae precios sin IVA. Enciéndelo para sumar el IVA al costo.'
          }
          valor={revision.registrarConIva}
          alCambiar={revision.cambiarRegistrarConIva}
        />
        {proveedoresDisponibles() && (
          <Interruptor
            etiqueta="Compra a crédito"
            detalle="Suma el total a la deuda con el proveedor al guardar."
            valor={revision.aCredito}
            alCambiar={revision.cambiarACredito}
            deshabilitado={!revision.idProveedor}
          />
        )}
      </Seccion>
      {diferencia !== undefined && (
        <CajaAviso tono="aviso">
          La suma de los productos no cuadra con el total del documento (diferencia{' '}
          {formatearDinero(diferencia)}). Revisa cantidades y precios, o si falta algún renglón.
        </CajaAviso>
      )}
    </div>
  )
})

/** A supplier's paper, line by line, before anything of it enters the stock. */
export const RevisionPrecarga = observer(({ documento, idProveedor, borrador, cerrar }: PropsRevision) => {
  // Document, supplier and draft enter the controller through this factory. From here on the
  // current supplier is `revision.idProveedor`; the prop `idProveedor` is just the one it began
  // with.
  const revision = useControlador(
    'ControladorRevisionPrecarga',
    () => new ControladorRevisionPrecarga(documento, idProveedor, borrador),
  )
  const { lineas } = revision
  const ancha = usePantallaAncha()
  // The first case that applies wins: already captured, then red, then yellow. With 2 red and 3
  // yellow lines it says "2 en rojo por resolver"; the yellow ones are named once no red is left.
  const estado = () => {
    if (revision.yaCapturada) return 'Ya se capturó'
    const [rojas, amarillas] = [revision.contar('rojo'), revision.contar('amarillo')]
    if (rojas > 0) return `${rojas} en rojo por resolver`
    return amarillas > 0 ? `${amarillas} por revisar` : 'Todo listo'
  }
  const lista = useRef<ManejoLista>(null)
  // Finds the line by `uid`, which must stay the same key that the list gets in `clave`. With
  // nothing pending the list doesn't move.
  const irAPendiente = () => {
    const linea = revision.siguientePendiente()
    if (linea) lista.current?.mostrar(linea.uid)
  }
  // F2 comes here even while the button is disabled, so `falta` has to be checked again. What is
  // lacking is told in its own words, and the list moves to the next pending line.
  const aplicar = () => {
    if (!revision.falta) return cerrar(revision.resultado)
    mostrarAviso('Revisión', revision.falta)
    irAPendiente()
  }
  // Makes the status a button that leads to the next pending line. For an invoice already captured
  // it stays plain text, since settling lines would not change that.
  const hayPendientes = !revision.yaCapturada && revision.contar('rojo') + revision.contar('amarillo') > 0
  // A code read by the scanner goes to the same `revision.escanear` as one read with the button in
  // the footer, so both ways must have the same effect on the lines.
  useAtajos(20, [{ tecla: 'F2', accion: aplicar, etiqueta: 'Aplicar al ingreso' }], {
    titulo: 'Revisar precarga',
    alEscanear: revision.escanear,
  })
  return (
    <Marco>
      <main className="cuerpo">
        {ancha && <Datos revision={revision} />}
        <div className="lineas">
          <ListaVirtual
            ref={lista}
            etiqueta={`Productos (${lineas.length})`}
            elementos={lineas}
            clave={({ uid }) => uid}
            nombre={({ descripcion, codigo }) => descripcion || codigo}
            alto={110}
            medir
            separacion={6}
            encabezado={
              <>
                {!ancha && <Datos revision={revision} />}
                <h2 className="cuantas">Productos ({lineas.length})</h2>
              </>
            }
            dibujar={linea => <TarjetaLineaPrecarga linea={linea} revision={revision} />}
            vacio={
              <CajaAviso>No quedan líneas. Descarta la precarga o vuelve a leer el documento.</CajaAviso>
            }
          />
        </div>
      </main>
      <footer>
        <b>
          Total: {formatearDinero(revision.total)} {revision.registrarConIva ? 'con' : 'sin'} IVA
        </b>
        <span role="status">
          {hayPendientes ? (
            <Boton variante="texto" icono="arrow_downward" etiqueta={estado()} alPresionar={irAPendiente} />
          ) : (
            estado()
          )}
        </span>
        <BotonEscanear titulo="Escanear artículo" estilo="tonal" alLeer={revision.escanear} />
        <Boton
          variante="relleno"
          icono="playlist_add_check"
          etiqueta="Aplicar al ingreso"
          deshabilitado={revision.falta !== undefined}
          alPresionar={aplicar}
        />
      </footer>
    </Marco>
  )
})
