import { useRef, useState } from 'react'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { leerDinero } from '#ui/text/formato'
import { lugaresPara, nombreRuta, TODOS_LOS_DEPARTAMENTOS } from './destinos'
import { obtenerListaTaxonomia } from './ListaTaxonomia'
import type { NivelArbol, NodoTaxonomia } from './NodoTaxonomia'
import { ErrorTaxonomia, obtenerServicioTaxonomia } from './ServicioTaxonomia'
import { EJEMPLOS, TEXTOS } from './textosTaxonomia'

export interface DatosNuevo {
  padre?: NodoTaxonomia
  nombre?: string
}

interface PropsDialogo {
  nivel: NivelArbol
  nodo?: NodoTaxonomia
  nuevo?: DatosNuevo
  cerrar: (guardado?: NodoTaxonomia) => void
}

/** Names a record and says where it hangs. It stays open until that could be saved. */
export function DialogoNodo({ nivel, nodo, nuevo = {}, cerrar }: PropsDialogo) {
  const { arbol } = obtenerListaTaxonomia()
  const [nombre, setNombre] = useState(nodo?.nombre ?? nuevo.nombre ?? '')
  const [lugar, setLugar] = useState(() => (nodo ? arbol.padre(nodo) : nuevo.padre)?.idUuid ?? '')
  const [orden, setOrden] = useState(String(nodo?.orden ?? 0))
  const [permiteMultiples, setPermiteMultiples] = useState(nodo?.permiteMultiples ?? true)
  const [falla, setFalla] = useState<{ campo: 'nombre' | 'lugar'; mensaje: string }>()
  const campoNombre = useRef<HTMLInputElement>(null)
  const { etiqueta, femenino, icono, conArticulo } = TEXTOS[nivel]
  const lugares = lugaresPara(nivel, arbol)
  const enTodos = nivel === 'grupo'
  const conOrden = nivel !== 'departamento' && nivel !== 'etiqueta'

  const guardar = async () => {
    const padre = arbol.nodo(lugar)
    if (lugares.length > 0 && !padre && !enTodos)
      return setFalla({ campo: 'lugar', mensaje: 'Elige dónde va' })
    const datos = {
      nombre,
      padre,
      orden: Math.trunc(leerDinero(orden) ?? nodo?.orden ?? 0),
      permiteMultiples,
    }
    const servicio = obtenerServicioTaxonomia()
    try {
      const movido = nodo && arbol.padre(nodo) !== padre
      const cambios = { ...datos, padre: movido ? (padre ?? null) : undefined }
      cerrar(await (nodo ? servicio.actualizar(nodo, cambios) : servicio.crear(nivel, datos)))
    } catch (error) {
      if (!(error instanceof ErrorTaxonomia)) throw error
      setFalla({ campo: 'nombre', mensaje: error.message })
      campoNombre.current?.focus()
    }
  }

  return (
    <MarcoDialogo
      titulo={`${nodo ? 'Editar' : femenino ? 'Nueva' : 'Nuevo'} ${etiqueta.toLowerCase()}`}
      icono={icono}
      cerrar={() => cerrar()}
      principal={{ etiqueta: nodo ? 'Actualizar' : 'Guardar', alPresionar: guardar }}
      hoja
    >
      <div style={{ display: 'grid', gap: 12 }}>
        <CampoTexto
          etiqueta={`Nombre de ${conArticulo}`.replace('de el ', 'del ')}
          pista={EJEMPLOS[nivel]}
          valor={nombre}
          alCambiar={texto => {
            setNombre(texto)
            setFalla(undefined)
          }}
          mayusculas={nivel === 'departamento' ? 'todas' : undefined}
          error={falla?.campo === 'nombre' ? falla.mensaje : undefined}
          refCampo={campoNombre}
          maximo={80}
          autoFocus
        />
        {(lugares.length > 0 || enTodos) && (
          <Desplegable
            etiqueta={nivel === 'etiqueta' || nivel === 'subgrupo' ? 'Grupo' : 'Dónde va'}
            valor={lugar}
            opciones={[
              ...(enTodos ? [{ valor: '', etiqueta: TODOS_LOS_DEPARTAMENTOS, icono: 'public' }] : []),
              ...lugares.map(uno => ({
                valor: uno.idUuid,
                etiqueta: nombreRuta(uno, arbol),
                icono: TEXTOS[uno.nivel].icono,
              })),
            ]}
            alCambiar={valor => {
              setLugar(valor)
              setFalla(undefined)
            }}
            error={falla?.campo === 'lugar' ? falla.mensaje : undefined}
          />
        )}
        {conOrden && (
          <CampoTexto
            etiqueta="Orden"
            ayuda="Menor número = aparece primero"
            tipo="entero"
            valor={orden}
            alCambiar={setOrden}
          />
        )}
        {nivel === 'grupo' && (
          <Interruptor
            etiqueta="¿Se pueden seleccionar varias?"
            detalle="Apagado: solo una por grupo o subgrupo (ej. una marca). Encendido: varias a la vez en el mismo grupo."
            valor={permiteMultiples}
            alCambiar={setPermiteMultiples}
          />
        )}
      </div>
    </MarcoDialogo>
  )
}
