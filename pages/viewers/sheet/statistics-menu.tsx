/*
 * Shows one statistic on a button and offers the whole list in a menu above it. What is remembered
 * is the key and not the value, so the choice outlasts changes of the selection.
 */
import { useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { ChevronUpIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuRadioGroup, MenuRadioItem, MenuTrigger } from "~/pages/ui/menu.tsx";
import type { listStatistics } from "./selection-statistics.ts";

interface StatisticsMenuProps {
  readonly statistics: ReturnType<typeof listStatistics>;
}

/** One fact about the selected cells; the menu has the others. */
export function StatisticsMenu({ statistics }: StatisticsMenuProps) {
  const [chosen, setChosen] = useState("sum");
  // Cells without numbers have no sum, so the count steps in. `chosen` stays as it was, and the
  // sum returns with the next selection that has one.
  const shown = statistics.find(({ key }) => key === chosen) ?? statistics.find(({ key }) => key === "count");
  // The list can be empty, as it is for a single filled cell, and then there is no button at all.
  if (!shown) return null;
  return (
    <Menu>
      <MenuTrigger
        render={
          <Button
            variant="dim"
            size="xs"
            title="Of the numbers as the cells show them"
            className="tabular-nums"
          />
        }
      >
        {shown.label}: {shown.value}
        <ChevronUpIcon />
      </MenuTrigger>
      <MenuContent side="top" className="tabular-nums">
        <MenuRadioGroup value={shown.key} onValueChange={(next: string) => setChosen(next)}>
          {statistics.map(({ key, label, value }) => (
            <MenuRadioItem key={key} value={key} closeOnClick>
              {label}: {value}
            </MenuRadioItem>
          ))}
        </MenuRadioGroup>
      </MenuContent>
    </Menu>
  );
}
