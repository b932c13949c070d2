/*
 * Opens notices, dialogs and full-page modals from buttons and prints what each one gave back. The
 * openers sit in three tables that map a button label to a function, and Dialogos turns each table
 * into a panel of buttons. A press calls the function, waits for its result and writes it with the
 * label to the output at the bottom. A new example therefore needs just one more entry in a table.
 */
import { useState } from 'react'
import {
  avisoAdvertencia,
  avisoError,
  avisoExito,
  avisoValidacion,
  copiarCampo,
  mostrarAviso,
  mostrarBannerAviso,
} from '#ui/dialogs/avisos'
import {
  confirmar,
  confirmarSiNo,
  ejecutarConProgreso,
  elegirFecha,
  elegirHora,
  elegirOpcion,
  elegirPeriodo,
  elegirPeriodoSucursales,
  ingresarCantidad,
  ingresarTexto,
  mostrarModalConAcciones,
  mostrarModalPantallaCompleta,
} from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Muestra } from './Muestra'

/**
 * Resolves with nothing after the given time and never rejects. It gives actions and progress
 * dialogs some work to wait for.
 */
const espera = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))

/**
 * The values are functions, so nothing opens until a button is pressed. The keys are both the
 * button labels and the React keys, which is why they read as plain text.
 */
const AVISOS = {
  'Banner de información': () => mostrarAviso('Sincronización', 'Se subieron 12 ventas.'),
  'Banner con acción': () =>
    mostrarAviso('Listo', 'Se quitó "Refresco de cola 600 ml" del ticket.', {
      accion: { etiqueta: 'Deshacer', alPresionar: () => espera(500) },
    }),
  'Banner de alerta, abajo': () =>
    mostrarBannerAviso({
      titulo: 'Cita en 10 minutos',
      mensaje: 'Juan Pérez recoge su pedido a las 5:30 p. m.',
      tono: 'aviso',
      segundos: 10,
    }),
  Éxito: () => avisoExito('El producto quedó guardado.'),
  Error: () => avisoError('No se pudo imprimir. Revisa que la impresora esté encendida.'),
  Validación: () => avisoValidacion('Escribe el nombre del cliente.'),
  Advertencia: () => avisoAdvertencia('El precio queda por debajo del costo.'),
  Copiar: () => copiarCampo('SKU', 'REF-600'),
}

/**
 * The second branch has no direccion, which shows how the picker draws a row without one.
 */
const sucursales = [
  { id: 1, nombre: 'Centro', direccion: 'Av. Juárez 12' },
  { id: 2, nombre: 'Mercado' },
]

/**
 * These arrows return the call itself and have no block body. With braces and no return the answer
 * would be lost and the output would say 'nada'.
 */
const PREGUNTAS = {
  Confirmar: () =>
    confirmar('Cerrar turno', '¿Cerrar el turno con $4,250.00 en caja?', {
      confirmar: 'Cerrar turno',
      tituloDetalle: 'Turno de la mañana',
      detalles: ['Se imprime el corte', 'La caja queda en $500.00'],
    }),
  'Confirmar, destructiva': () =>
    confirmar('Eliminar cliente', 'Se elimina a Juan Pérez y su historial. No se puede deshacer.', {
      confirmar: 'Eliminar',
      destructiva: true,
      icono: 'person_remove_outlined',
      detalles: ['Tiene un saldo de $350.00'],
    }),
  'Sí o no': () => confirmarSiNo('Imprimir', '¿Imprimir también la copia del cliente?'),
  'Elegir opción': () =>
    elegirOpcion(
      'Forma de pago',
      [
        { valor: 'efectivo', etiqueta: 'Efectivo', icono: 'payments_outlined' },
        {
          valor: 'tarjeta',
          etiqueta: 'Tarjeta',
          icono: 'credit_card_outlined',
          detalle: 'Terminal conectada',
        },
        { valor: 'credito', etiqueta: 'Crédito', icono: 'history_outlined', deshabilitada: true },
        { valor: 'nada', etiqueta: 'Quitar pago', icono: 'delete_outlined', destructiva: true },
      ],
      'efectivo',
    ),
  Cantidad: () => ingresarCantidad({ subtitulo: 'Refresco de cola 600 ml', inicial: 3 }),
  'Cantidad con decimales': () =>
    ingresarCantidad({ subtitulo: 'Jamón de pavo', inicial: 0.25, decimales: true }),
  // The starting text is shorter than valorCatalogo, so the dialog opens with a text that differs
  // from the catalogue's.
  Texto: () =>
    ingresarTexto({
      titulo: 'Texto para retomar',
      etiqueta: 'Texto en documento',
      pista: 'Nombre o descripción para el documento',
      inicial: 'Refresco de cola',
      valorCatalogo: 'Refresco de cola 600 ml',
      lineas: 2,
      lineasMaximas: 5,
      // Undefined means the text is accepted, and a string is the message to show. Just the empty
      // text is refused here; a single space passes.
      validar: texto => (texto ? undefined : 'Escribe un texto'),
    }),
  Fecha: () => elegirFecha(),
  Hora: () => elegirHora(),
  Periodo: () => elegirPeriodo('Estado de cuenta · periodo'),
  'Periodo y sucursales': () => elegirPeriodoSucursales('Historial', sucursales),
  Progreso: () => ejecutarConProgreso('Generando PDF…', () => espera(2500)),
  'Progreso cancelable': () =>
    ejecutarConProgreso(
      'Importando productos…',
      async progreso => {
        // The flag is read before each step, so a cancel ends the work once the current wait of
        // 150 ms is over. Left alone, the 20 steps take about three seconds.
        for (let hechos = 1; hechos <= 20 && !progreso.cancelado; hechos++) {
          // Progress is a fraction, not a percentage: the first step reports 1 / 20 = 0.05 and the
          // last one 1. It is reported before the wait, so the full bar stays in view for the last
          // 150 ms.
          progreso.avanzar(hechos / 20)
          await espera(150)
        }
      },
      { cancelable: true },
    ),
}

/**
 * A component of its own because the typed name needs a hook, and the modal takes a plain function
 * that returns the body. The name stays in here: the save button closes with true and does not
 * pass it on.
 */
function FormularioCliente() {
  const [nombre, setNombre] = useState('')
  return <CampoTexto etiqueta="Nombre" valor={nombre} alCambiar={setNombre} autoFocus />
}

/**
 * The buttons of the page with actions get cerrar from the modal. Guardar calls it with true and
 * Cancelar with no value, which keeps the two outcomes apart.
 */
const PAGINAS = {
  'Página completa': () =>
    mostrarModalPantallaCompleta(
      'Ayuda de ventas',
      () => <p style={{ padding: 16 }}>Contenido de la página.</p>,
      {
        acciones: () => [{ icono: 'share_outlined', etiqueta: 'Compartir', alPresionar: () => espera(600) }],
      },
    ),
  'Página con acciones': () =>
    mostrarModalConAcciones<boolean>(
      'Nuevo cliente',
      () => <FormularioCliente />,
      cerrar => (
        <>
          <Boton variante="texto" etiqueta="Cancelar" alPresionar={() => cerrar()} />
          <Boton
            variante="relleno"
            etiqueta="Guardar"
            icono="save_outlined"
            alPresionar={() => cerrar(true)}
          />
        </>
      ),
    ),
}

export function Dialogos() {
  // Holds one line, so the result that settles last replaces the one before, even when its dialog
  // was opened first.
  const [respuesta, setRespuesta] = useState('')
  // A plain function called while rendering, not a component, so the buttons belong directly to
  // Dialogos. The openers return unknown because their results have nothing in common and are only
  // printed.
  const grupo = (titulo: string, piezas: Record<string, () => unknown>) => (
    <Muestra titulo={titulo}>
      {Object.entries(piezas).map(([nombre, abrir]) => (
        <Boton
          key={nombre}
          etiqueta={nombre}
          alPresionar={() => {
            // Promise.resolve lets an opener return either a promise or a plain value.
            // JSON.stringify gives undefined for undefined, and ?? turns that into 'nada', so an
            // opener with no result prints as 'Fecha: nada'. A null prints as null and false as
            // false, since neither becomes undefined.
            void Promise.resolve(abrir()).then(r => setRespuesta(`${nombre}: ${JSON.stringify(r) ?? 'nada'}`))
          }}
        />
      ))}
    </Muestra>
  )
  return (
    <>
      {grupo('Avisos', AVISOS)}
      {grupo('Preguntas y valores', PREGUNTAS)}
      {grupo('Páginas completas', PAGINAS)}
      <output>{respuesta}</output>
    </>
  )
}
