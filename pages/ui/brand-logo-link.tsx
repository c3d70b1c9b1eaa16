import { Link, type LinkProps } from "@tanstack/react-router";
import type { MouseEventHandler } from "react";
import { assetUrl } from "~/pages/base/assets.ts";

interface Props {
  readonly to?: LinkProps["to"];
  readonly onClick?: MouseEventHandler<HTMLAnchorElement>;
}

/** The product's logo, which leads home. */
export function BrandLogoLink({ to = "/", onClick }: Props) {
  return (
    <Link to={to} activeOptions={{ exact: true }} aria-label="Zumo home" {...(onClick && { onClick })}>
      <img src={assetUrl("logo.svg")} alt="Zumo" width={59} height={23} />
    </Link>
  );
}
