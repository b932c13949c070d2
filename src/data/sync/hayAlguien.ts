const MS_DE_CALMA = 10_000

let ultimo = Number.NEGATIVE_INFINITY

/** Somebody pressed a key, scanned or touched the screen. */
export const anotarPresencia = () => {
  ultimo = performance.now()
}

/** Whether somebody works here now: then long work goes in small steps. */
export const hayAlguien = () => performance.now() - ultimo < MS_DE_CALMA
