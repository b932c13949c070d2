/*
 * Lets the user set the size and the visible data of drawer labels, with a live picture of one,
 * and prints them for all or some articles. The settings belong to the controller: chips, size
 * fields and switches each send it a partial change through `cambiar`, and the new settings come
 * back through the render. The picture follows from the same settings and sample.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { useControlador } from '#nav/routes/pagina'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { EnFila } from '#ui/fields/Par'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { type AjustesEtiquetaGaveta, LIMITES_GAVETA } from './AjustesEtiquetaGaveta'
import { CamposTamano } from './CamposTamano'
import { ControladorGavetas } from './ControladorGavetas'
import { GAVETA_MUESTRA } from './EtiquetaGaveta'
import { MuestraPdf } from './MuestraPdf'

/**
 * Each `etiqueta` is also the key of its chip and must be unique. The two measures alone go to
 * `cambiar`, and a chip is active when both of them match, so a size typed by hand lights it too.
 */
const TAMANOS = [
  { anchoMm: 60, altoMm: 40, etiqueta: '60 × 40 mm (Gaveta estándar)' },
  { anchoMm: 60, altoMm: 30, etiqueta: '60 × 30 mm (Riel de anaquel)' },
  { anchoMm: 50, altoMm: 25, etiqueta: '50 × 25 mm (Caja compacta)' },
]

/**
 * The type leaves out the two measures, which have fields of their own. It rejects a misspelt name
 * but doesn't ask for completeness: a new setting gets no switch until it is added here.
 */
const DATOS: { campo: Exclude<keyof AjustesEtiquetaGaveta, 'anchoMm' | 'altoMm'>; etiqueta: string }[] = [
  { campo: 'mostrarCodigoFabricante', etiqueta: 'Mostrar marca, número de parte y OEM' },
  { campo: 'mostrarUbicacion', etiqueta: 'Mostrar ubicación (pasillo, anaquel, nivel y gaveta)' },
  { campo: 'mostrarMedida', etiqueta: 'Mostrar medidas críticas y aplicaciones' },
  { campo: 'mostrarQrReposicion', etiqueta: 'Mostrar QR de reabasto rápido' },
  { campo: 'mostrarPrecioPublico', etiqueta: 'Mostrar precio público en la gaveta' },
]

/** Labels for drawers, trays and boxes: what lies there, and where. */
export default observer(function PantallaGavetas() {
  const de = useControlador('ControladorGavetas', () => new ControladorGavetas())
  // `muestra` is compared with `GAVETA_MUESTRA` by identity, so the controller has to hand out
  // that very object and not a copy; otherwise the note about the example would vanish and the
  // choice of some articles would appear. Both `ajustes` and `muestra` go as JSON into the
  // `version` of the picture, which is drawn again when that text changes and not otherwise.
  const { ajustes, muestra, generando } = de
  /** A size that is chosen takes the place of whatever was typed. */
  const [elegidos, setElegidos] = useState(0)
  return (
    <PaginaColumnas
      titulo="Etiquetas de gaveta y anaquel"
      icono="shelves"
      columna1={
        <Seccion
          titulo="Medidas de la etiqueta"
          icono="aspect_ratio"
          subtitulo="Elige un formato predefinido o ajusta el tamaño."
        >
          <EnFila>
            {TAMANOS.map(({ etiqueta, ...tamano }) => (
              <FichaFiltro
                key={etiqueta}
                etiqueta={etiqueta}
                activo={ajustes.anchoMm === tamano.anchoMm && ajustes.altoMm === tamano.altoMm}
                alCambiar={() => {
                  // The number is the key of `CamposTamano`: going from 0 to 1 mounts the fields
                  // anew with the chosen size, and half-typed text is gone. It counts up even when
                  // the same size is chosen again, so that too clears what was typed.
                  setElegidos(elegidos + 1)
                  return de.cambiar(tamano)
                }}
              />
            ))}
          </EnFila>
          <CamposTamano
            key={elegidos}
            anchoMm={ajustes.anchoMm}
            altoMm={ajustes.altoMm}
            limites={LIMITES_GAVETA}
            alCambiar={de.cambiar}
          />
          <small>Para gavetas, charolas y cajas. Se guarda solo en este equipo.</small>
        </Seccion>
      }
      columna2={
        <Seccion
          titulo="Datos visibles y vista previa"
          icono="visibility_outlined"
          subtitulo="Elige qué campos se imprimen en la etiqueta."
        >
          <MuestraPdf
            etiqueta={`Etiqueta de ${muestra.descripcion}`}
            dibujar={de.dibujarMuestra}
            version={JSON.stringify([ajustes, muestra])}
          />
          {muestra === GAVETA_MUESTRA && (
            <small>Es un ejemplo: aún ningún artículo tiene ubicación ni número de parte.</small>
          )}
          {DATOS.map(({ campo, etiqueta }) => (
            <Interruptor
              key={campo}
              etiqueta={etiqueta}
              valor={ajustes[campo]}
              alCambiar={valor => de.cambiar({ [campo]: valor })}
            />
          ))}
          <EnFila>
            <Boton
              variante="relleno"
              icono="print_outlined"
              etiqueta={generando ? 'Generando PDF...' : 'Imprimir / Vista previa de gavetas'}
              ocupado={generando}
              alPresionar={de.imprimirTodas}
            />
            {muestra !== GAVETA_MUESTRA && (
              <Boton
                icono="checklist"
                etiqueta="Solo algunas…"
                deshabilitado={generando}
                alPresionar={de.imprimirAlgunas}
              />
            )}
          </EnFila>
        </Seccion>
      }
    />
  )
})
