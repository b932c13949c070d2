/*
 * Shows the printed labels as a list that can be searched and sorted, with reprinting, editing,
 * the log and hiding on each row. The rows combine the label's own record with its events, which
 * tell who made it and whether it was edited. Printing and editing go through the controller,
 * while hiding works on the list of labels directly.
 */
import { observer } from 'mobx-react-lite'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmar, ingresarCantidad } from '#ui/dialogs/dialogos'
import { AreaLista } from '#ui/lists/AreaLista'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PanelLista } from '#ui/lists/PanelLista'
import { usePantallaAngosta } from '#ui/pantalla'
import { fechaConHora } from '#ui/text/formato'
import { type ControladorRotulos, MAXIMO_COPIAS } from '../ControladorRotulos'
import { obtenerEventosRotulo, obtenerRotulos } from '../ListaRotulos'
import { type Rotulo, tituloRotulo } from '../Rotulo'
import { abrirBitacora } from './abrirBitacora'

const nuevaLista = () =>
  new ListaFiltrada<Rotulo>({
    fuente: obtenerRotulos,
    // The roll's name is searched as well, so typing it finds the labels printed on that roll.
    texto: ({ linea1, linea2, nombreRollo }) => [linea1, linea2, nombreRollo],
    ordenes: {
      impresion: {
        etiqueta: 'Más reciente',
        por: ({ ultimaImpresion }) => ultimaImpresion,
        descendente: true,
      },
      texto: { etiqueta: 'Texto A-Z', por: ({ linea1 }) => linea1 },
    },
  })

/**
 * Puts the stored label on paper again without taking it into the design form; the controller does
 * the printing.
 */
async function reimprimir(de: ControladorRotulos, rotulo: Rotulo) {
  const copias = await ingresarCantidad({
    titulo: `Reimprimir "${tituloRotulo(rotulo)}"`,
    subtitulo: 'Copias',
    maximo: MAXIMO_COPIAS,
    etiqueta: 'Imprimir',
  })
  // Neither a cancelled dialog nor a count of 0 prints anything.
  if (copias) await de.reimprimir(rotulo, copias)
}

/**
 * Asks for confirmation first and for permission second, so nobody is bothered for a permission to
 * do what the user then cancels. A refusal at either step leaves the label as it was.
 */
async function ocultar(rotulo: Rotulo) {
  const titulo = tituloRotulo(rotulo)
  const texto = `"${titulo}" dejará de aparecer en el historial.`
  if (!(await confirmar('Ocultar etiqueta', texto, { confirmar: 'Ocultar' }))) return
  if (!(await pedirPermiso('acc.etiquetas_cable.mutar', { titulo: 'Ocultar etiqueta', lineas: [titulo] })))
    return
  // The notice comes after this has ended; if it fails, nobody is told that the label was hidden.
  await obtenerRotulos().borrar([rotulo])
  avisarHecho('Etiqueta oculta')
}

interface PropsFila {
  de: ControladorRotulos
  rotulo: Rotulo
}

const Fila = observer(({ de, rotulo }: PropsFila) => {
  const { vecesImpresa, copiasTotal, ultimaImpresion, nombreRollo } = rotulo
  // The events are read while rendering, so a new one can refresh the row. The last in the list is
  // taken as the earliest, hence its user stands for whoever made the label, not for who printed
  // it last.
  const eventos = obtenerEventosRotulo().deRotulo(rotulo)
  return (
    <FilaLista
      icono="cable"
      titulo={tituloRotulo(rotulo)}
      datos={[
        eventos.at(-1)?.usuario,
        fechaConHora(ultimaImpresion),
        nombreRollo,
        eventos.some(({ tipo }) => tipo === 'EDICION') && 'editada',
      ]}
      cifra={contar(copiasTotal, ['copia', 'copias'])}
      estado={`Impresa ${contar(vecesImpresa, ['vez', 'veces'])}`}
      menu={[
        { icono: 'print', etiqueta: 'Reimprimir', alPresionar: () => reimprimir(de, rotulo) },
        { icono: 'edit', etiqueta: 'Editar', alPresionar: () => de.editar(rotulo) },
        { icono: 'history', etiqueta: 'Bitácora', alPresionar: () => abrirBitacora(rotulo) },
        { icono: 'visibility_off', etiqueta: 'Ocultar', alPresionar: () => ocultar(rotulo) },
      ]}
    />
  )
})

/** All labels that were printed, here or on another till. */
export const PestanaHistorial = observer(({ de }: { de: ControladorRotulos }) => {
  const lista = useControlador('RotulosFiltrados', nuevaLista)
  // On a narrow screen the rows are asked for in their complete form.
  const angosta = usePantallaAngosta()
  return (
    <AreaLista>
      <PanelLista
        lista={lista}
        registros={['etiqueta', 'etiquetas']}
        pista="Buscar por texto o rollo"
        nombre={tituloRotulo}
        // On which roll, and whether it was changed since, has no room there beside who printed it.
        completas={angosta}
        dibujar={rotulo => <Fila de={de} rotulo={rotulo} />}
        alAbrir={abrirBitacora}
        vacio={{
          icono: 'cable',
          titulo: 'Sin etiquetas',
          mensaje: 'Aún no hay etiquetas de cable impresas.',
        }}
      />
    </AreaLista>
  )
})
