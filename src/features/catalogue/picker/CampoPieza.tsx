import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type Ref, useRef, useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useAsentar } from '#ui/fields/asentarCampos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto, type PropsCampoTexto } from '#ui/fields/CampoTexto'
import { enfocarSiguiente } from '#ui/fields/enfocarSiguiente'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { traerAVista } from '#ui/traerAVista'
import { cargarCodigos } from '../search/codigoEntero'
import { leerCodigo, tocayoDe } from '../search/leerCodigo'
import { ofrecerArticulos } from '../search/ofrecerArticulos'
import { elegirArticulo } from './elegirArticulo'
import { ALTO_HALLADO, Hallado } from './Hallado'

interface PropsPieza extends Pick<PropsCampoTexto, 'pista' | 'requerido' | 'error' | 'deshabilitado'> {
  etiqueta: string
  valor: string
  /** It is a product already. */
  elegida?: boolean
  /** What is typed is something that the catalogue may lack … */
  alEscribir: (texto: string) => void
  /**
   * … and this is one of its products, or the size whose own code was read. `dePaso`: a price that somebody typed holds. Answers
   * false where somebody didn't say which size it is.
   */
  alElegir: (articulo: Articulo, variante?: VarianteProducto, dePaso?: boolean) => unknown
}

/** The one product whose whole code or name it is. */
function leerPieza(texto: string) {
  const { codigo, exacto, articulos, variante } = leerCodigo(texto)
  const [primero, otro] = articulos
  const unico = otro ? undefined : primero
  return { articulo: exacto ? unico : tocayoDe(codigo, articulos), variante, varios: exacto && Boolean(otro) }
}

/** Over the fields that follow: they stay where they are. */
const Hoja = styled('div')(({ theme: { palette } }) => ({
  position: 'absolute',
  zIndex: 3,
  insetInline: 0,
  top: 'calc(100% + 4px)',
  overflow: 'hidden',
  border: `1px solid ${palette.marca.contorno}`,
  borderRadius: 10,
  background: palette.background.paper,
  boxShadow: '0 10px 28px #0000003d',
}))

interface PropsHallados {
  texto: string
  alElegir: (articulo: Articulo) => unknown
  ref: Ref<ManejoLista>
}

const Hallados = observer(({ texto, alElegir, ref }: PropsHallados) => {
  const { articulos } = ofrecerArticulos(texto, { maximo: 12, conServicios: true })
  if (!articulos.length) return null
  return (
    // The cursor stays in the field, whatever is pressed here.
    <Hoja ref={traerAVista} onMouseDown={evento => evento.preventDefault()}>
      <ListaVirtual
        ref={ref}
        etiqueta="Artículos"
        elementos={articulos}
        clave={({ idUuid }) => idUuid}
        nombre={({ nombre }) => nombre}
        alto={ALTO_HALLADO}
        separacion={0}
        altoMaximo={ALTO_HALLADO * 4.5}
        reiniciarCon={texto}
        alAbrir={alElegir}
        dibujar={articulo => <Hallado articulo={articulo} texto={texto} />}
      />
    </Hoja>
  )
})

/** What it is about: just as it is called, or a product that is looked up. */
export const CampoPieza = observer(({ valor, elegida, alEscribir, alElegir, ...campo }: PropsPieza) => {
  const refCampo = useRef<HTMLInputElement>(null)
  const lista = useRef<ManejoLista>(null)
  /** Since somebody last said what it is. */
  const escrito = useRef(false)
  /** While the product that was named takes its place, with its price. */
  const enCurso = useRef<Promise<boolean>>(undefined)
  const [seOfrece, setSeOfrece] = useState(false)
  const hallados = seOfrece && !elegida && valor.trim() !== ''
  const dejarDeOfrecer = () => setSeOfrece(false)

  const nombrar = (hacer: () => unknown): Promise<boolean> => {
    escrito.current = false
    dejarDeOfrecer()
    const esta = (async () => {
      try {
        if ((await hacer()) !== false) return true
        // As long as nobody has told its size it is a mere text.
        escrito.current = true
        return false
      } finally {
        enCurso.current = undefined
      }
    })()
    enCurso.current = esta
    return esta
  }
  const buscar = () =>
    nombrar(async () => {
      const articulo = await elegirArticulo(campo.etiqueta, valor, { conServicios: true })
      return articulo && alElegir(articulo)
    })
  const seguir = () => enfocarSiguiente(refCampo.current?.closest<HTMLElement>('[data-pasos]') ?? null)
  /** A scanned code is its product. What the catalogue has is offered: as a mere name it would leave the shelf unnoticed. */
  const alEnviar = async (texto: string) => {
    if (texto.trim() && !elegida) {
      await cargarCodigos()
      const { articulo, variante, varios } = leerPieza(texto)
      if (articulo) await nombrar(() => alElegir(articulo, variante))
      else if (varios || ofrecerArticulos(texto, { maximo: 1, conServicios: true }).seguro) {
        // Enter once more takes the first one.
        if (lista.current?.senalar()) return
        await buscar()
      }
    }
    seguir()
  }
  /** Whoever goes on without Enter, or saves, means the product that is called so, too. */
  const asentar = async (): Promise<boolean> => {
    if (enCurso.current && !(await enCurso.current)) return false
    const texto = refCampo.current?.value ?? ''
    if (!escrito.current || !texto.trim()) return true
    return nombrar(async () => {
      await cargarCodigos()
      // Gone with its page, or typed over meanwhile.
      if (refCampo.current?.value !== texto) return
      const { articulo, variante } = leerPieza(texto)
      return articulo && alElegir(articulo, variante, true)
    })
  }
  useAsentar(refCampo, asentar)
  useAtajos(
    28,
    [{ tecla: 'Escape', accion: dejarDeOfrecer, etiqueta: 'Cerrar', alEscribir: true, enBarra: false }],
    { activo: hallados },
  )
  return (
    // The form would go on to its next field.
    <div data-enter-propio style={{ display: 'grid', position: 'relative' }}>
      <CampoTexto
        {...campo}
        valor={valor}
        refCampo={refCampo}
        alCambiar={texto => {
          escrito.current = true
          setSeOfrece(true)
          alEscribir(texto)
        }}
        alTeclear={evento => {
          if (lista.current?.tecla(evento)) evento.preventDefault()
        }}
        alEnviar={alEnviar}
        alSalir={() => {
          dejarDeOfrecer()
          return asentar()
        }}
        final={
          // Whoever leaves the field for it chooses there.
          <span role="none" onPointerDown={() => (escrito.current = false)}>
            <BotonIcono icono="search" etiqueta={`Buscar: ${campo.etiqueta}`} alPresionar={buscar} />
          </span>
        }
      />
      {hallados && (
        <Hallados
          ref={lista}
          texto={valor}
          alElegir={async articulo => {
            await nombrar(() => alElegir(articulo))
            seguir()
          }}
        />
      )}
    </div>
  )
})
