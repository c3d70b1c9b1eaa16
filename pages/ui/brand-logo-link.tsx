/*
 * Draws the logo as a router link to the root, or to another route that the caller names.
 */
import { Link, type LinkProps } from "@tanstack/react-router";
import { assetUrl } from "~/pages/base/assets.ts";

interface Props {
  readonly to?: LinkProps["to"];
}

/** The product's logo, which leads home. */
export function BrandLogoLink({ to = "/" }: Props) {
  return (
    <Link to={to} activeOptions={{ exact: true }} aria-label="Zumo home">
      <img src={assetUrl("logo.svg")} alt="Zumo" width={59} height={23} />
    </Link>
  );
}
