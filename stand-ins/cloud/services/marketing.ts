/*
 * Takes inquiries and answers about where people heard of the product, and appends both to one
 * shared list of inquiries.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import type { MarketingService } from "~/packages/api/gen/zumo/marketing/v1/marketing_pb.ts";
import type { Cloud } from "../cloud.ts";
import { checkedAddress } from "../email-address.ts";

/** What visitors send; nobody has to be signed in. */
export function marketingService(cloud: Cloud): ServiceImpl<typeof MarketingService> {
  return {
    submitInquiry({ email: typed, firstName, lastName, company, teamSize, message }) {
      // The address is checked before anything is stored, so one that makes checkedAddress throw
      // leaves no inquiry behind.
      const email = checkedAddress(typed);
      cloud.state.inquiries.push({ email, firstName, lastName, company, teamSize, message });
      cloud.changed();
      return {};
    },
    setInviteHeardFrom: ({ email, heardFrom }) => {
      cloud.state.inquiries.push({ email, heardFrom });
      cloud.changed();
      return {};
    },
  };
}
