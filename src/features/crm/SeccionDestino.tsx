/*
 * Draws a form section with a map field for an optional place and passes what is picked there back
 * to the form that owns the value.
 */
import type { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { CampoLugar } from '#ui/maps/CampoLugar'
import type { Lugar } from '#ui/maps/lugar'
import { Seccion } from '#ui/pages/Seccion'

/**
 * C has to be a key of D, and the component narrows it to fields that hold a place or undefined.
 * Without etiqueta the field is labelled with the section's title.
 */
interface PropsDestino<D extends object, C extends keyof D & string> {
  de: Formulario<D>
  campo: C
  titulo: string
  etiqueta?: string
}

/** Where somebody has to go for it: a pin, from which he finds the way. */
export const SeccionDestino = <C extends string, D extends { [campo in C]: Lugar | undefined }>({
  de,
  campo,
  titulo,
  etiqueta = titulo,
}: PropsDestino<D, C>) => (
  <Seccion titulo={titulo} icono="place_outlined">
    <MarcoDeCampo de={de} campo={campo}>
      {deCampo => (
        <CampoLugar
          {...deCampo}
          alCambiar={lugar => deCampo.alCambiar(lugar as D[C])}
          etiqueta={etiqueta}
          ayuda="Opcional. Busca o marca el pin para abrir cómo llegar en Maps."
        />
      )}
    </MarcoDeCampo>
  </Seccion>
)
