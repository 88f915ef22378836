import { createContext, useContext } from 'react';

/** From a help text to the width of its box. */
type WidthCalculator = (help: string) => number;

export const tooltipWidthCalculatorContext = createContext<WidthCalculator | undefined>(undefined);
export const TooltipWidthCalculatorProvider = tooltipWidthCalculatorContext.Provider;

export function useTooltipWidth(help: string | undefined): number | undefined {
  const calculate = useContext(tooltipWidthCalculatorContext);
  return help ? calculate?.(help) : undefined;
}
