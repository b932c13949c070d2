/*
 * Draws one question of a technical sheet with the control that its `forma` calls for. Answers are
 * strings in the form `f`: controls read them from `f.datos` and write them with `f.cambiar`, and
 * saving the sheet is left to whoever owns the form. The exception is the secret, whose text goes
 * to the encrypted store while the form gets a mere mark that there is one. Where the form can't
 * be edited, the controls are drawn all the same, but locked.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campo } from '#ui/forms/Campo'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import {
  type CampoFicha,
  type ClaveFicha,
  juntarPartes,
  partesDeCampo,
  textoDeCampo,
} from '../fichasTecnicas'
import { textoSitio } from '../textoSitio'
import type { EdicionHoja } from './EdicionHoja'
import { agregarOpcionPropia, opcionesPropias } from './opcionesPropias'

interface Props {
  f: EdicionHoja['f']
  campo: CampoFicha
  /** UUID of the sheet, once it has been saved. */
  hoja: string
}

/** The password of the customer's device stays, sealed, where it was typed: no other station and no paper gets it. */
const CampoSecreto = observer(({ f, campo: { clave, etiqueta }, hoja }: Props) => {
  // The key has the sheet's UUID and not the question's `clave`, so there is room for one secret
  // per sheet.
  const lugar = `crm.acceso.${hoja}`
  const [texto, setTexto] = useState('')
  // The mark travels with the sheet, the text doesn't: 'S' says that some station has a password,
  // not that this one does.
  const guardado = f.datos[clave] === 'S'
  const [esDeAqui, setEsDeAqui] = useState(true)
  // A ref and not a state, because the pending read below must see the new value at once, and no
  // drawing depends on it.
  const escrito = useRef(false)
  useEffect(() => {
    // Two things make a read come too late: the field has gone or changed sheets (`vivo`), or
    // somebody has begun to type (`escrito`). The first letter also turns `guardado` true and runs
    // this effect again; without the second check that read could put an older text over the newer
    // one.
    let vivo = true
    void leerCifrado(lugar).then(leido => {
      if (!vivo || escrito.current) return
      setTexto(leido ?? '')
      // Marked 'S' with nothing in this store gives false: the field turns read-only and says that
      // the password is on the station that received the machine. Without the mark it is true, so
      // a first password can be typed.
      setEsDeAqui(!guardado || Boolean(leido))
    })
    return () => {
      vivo = false
    }
  }, [lugar, guardado])
  // With each letter: whoever goes back by a gesture or a key never leaves the field.
  const escribir = async (valor: string) => {
    // Set before the first await, so a read that ends while the store is writing already finds it.
    escrito.current = true
    setTexto(valor)
    // The store gets the trimmed text while the field keeps the spaces as typed; otherwise a space
    // between two words would vanish under the cursor.
    await guardarCifrado(lugar, valor.trim())
    // The mark follows the store, so the sheet doesn't claim a password before it has been kept.
    // Text of nothing but spaces counts as none and clears the mark. `f` outlives this component,
    // so this still arrives after the page closes.
    f.cambiar(clave, valor.trim() ? 'S' : '')
  }
  return (
    <CampoTexto
      etiqueta={etiqueta}
      valor={texto}
      alCambiar={valor => void escribir(valor)}
      sinCorreccion
      soloLectura={!esDeAqui || !f.puedeEditar}
      ayuda={esDeAqui ? 'Se queda en este equipo' : 'Guardada en el equipo que lo recibió'}
    />
  )
})

/** Where the work is: as the customer's place has it, unless somebody writes another street. */
const CampoDireccion = observer(({ f, campo: { clave, etiqueta } }: Props) => {
  // The place's address is merely shown as a hint; the answer stays empty until somebody types or
  // presses the button, which copies the address into it.
  const sitio = textoSitio(f.datos.lugar)
  return (
    <Campo
      de={f}
      campo={clave}
      etiqueta={etiqueta}
      pista={sitio || 'Ej. Av. Juárez 10, Centro, Puebla'}
      ayuda={sitio && 'Se toma de la sucursal si está vacío. También puedes escribir la calle.'}
      final={
        sitio &&
        f.puedeEditar &&
        f.datos[clave] !== sitio && (
          <BotonIcono
            icono="storefront_outlined"
            etiqueta="Usar dirección de la sucursal"
            tamano={20}
            alPresionar={() => f.cambiar(clave, sitio)}
          />
        )
      }
    />
  )
})

/**
 * The answers of a question that brings no options of its own. An answer is compared in upper
 * case, so 's' lights up 'S', and options have to be in upper case to match.
 */
const SI_NO = ['S', 'N', 'NP']

/** A question and its answers, each one press away: whoever receives a machine has it in the other hand. */
const Fichas = styled('div')({
  display: 'flex',
  flexDirection: 'column',
  gap: 6,
  minWidth: 0,
  '& > div': { display: 'flex', flexWrap: 'wrap', gap: 6 },
  '&.enLinea': {
    flexFlow: 'row wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: '6px 12px',
  },
})

/** One question of a technical sheet. */
export const CampoDeFicha = observer((props: Props) => {
  const { f, campo } = props
  const { clave, etiqueta, forma, opciones = SI_NO } = campo
  // Its hooks need a component of their own: called behind this condition, they would break
  // React's rule that hooks run in the same order at each drawing.
  if (forma === 'secreto') return <CampoSecreto {...props} />
  if (forma === 'direccion') return <CampoDireccion {...props} />
  if (forma === 'opcion' || forma === 'siNo')
    return (
      <Fichas role="group" aria-label={etiqueta} className={forma === 'siNo' ? 'enLinea' : undefined}>
        <span>{etiqueta}</span>
        <div>
          {opciones.map(valor => (
            <FichaFiltro
              key={valor}
              etiqueta={textoDeCampo(campo, valor)}
              activo={f.datos[clave]?.toUpperCase() === valor}
              deshabilitado={!f.puedeEditar}
              // Pressed once more, it has no answer again.
              alCambiar={si => f.cambiar(clave, si ? valor : '')}
            />
          ))}
        </div>
      </Fichas>
    )
  if (forma === 'interruptor') {
    // No answer and 'N' look alike here; pressing the switch is what writes an 'S' or an 'N'.
    const puesto = f.datos[clave] === 'S'
    // Switching on also fills in the answers that `propone` brings, but just those still empty, so
    // nothing already written is replaced. Switching off leaves them as they are.
    const encender = (si: boolean) => {
      f.cambiar(clave, si ? 'S' : 'N')
      for (const [otra, valor] of Object.entries(campo.propone ?? {}) as [ClaveFicha, string][])
        if (si && !f.datos[otra]) f.cambiar(otra, valor)
    }
    return (
      <Interruptor
        etiqueta={puesto ? etiqueta : (campo.apagado ?? etiqueta)}
        valor={puesto}
        alCambiar={encender}
        deshabilitado={!f.puedeEditar}
      />
    )
  }
  if (forma === 'varias') {
    const puestas = partesDeCampo(campo, f.datos[clave] ?? '')
    const propias = campo.conPropias ? opcionesPropias() : []
    // Chosen answers are added so that one no longer on offer can still be seen and taken off. The
    // set drops repeats and keeps the order: options A, B, own C and chosen B, D give A, B, C, D.
    const ofrecidas = [...new Set([...opciones, ...propias, ...puestas])]
    const poner = (partes: readonly string[]) => f.cambiar(clave, juntarPartes(campo, partes, ofrecidas))
    const agregar = async () => {
      const nueva = await agregarOpcionPropia(opciones)
      // Without a new option, or with one already chosen, the answer stays untouched.
      if (nueva && !puestas.includes(nueva)) poner([...puestas, nueva])
    }
    return (
      <Fichas role="group" aria-label={etiqueta}>
        <span>{etiqueta}</span>
        <div>
          {ofrecidas.map(opcion => (
            <FichaFiltro
              key={opcion}
              etiqueta={opcion.replaceAll('_', ' ')}
              activo={puestas.includes(opcion)}
              deshabilitado={!f.puedeEditar}
              alCambiar={si => poner(si ? [...puestas, opcion] : puestas.filter(una => una !== opcion))}
            />
          ))}
          {campo.conPropias && f.puedeEditar && (
            <FichaFiltro etiqueta="OTRO" icono="add" activo={false} alCambiar={agregar} />
          )}
        </div>
      </Fichas>
    )
  }
  // The remaining forms are typed text: numbers tell the field their type, a note gets two lines.
  const tipo = forma === 'entero' || forma === 'decimal' ? forma : undefined
  return (
    <Campo de={f} campo={clave} etiqueta={etiqueta} tipo={tipo} lineas={forma === 'nota' ? 2 : undefined} />
  )
})
