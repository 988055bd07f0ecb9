/*
 * Generates a second company, opens a reseller with two users, and links both the given company
 * and the new one to it. The slow work, generating and hashing, is awaited first; the reseller,
 * its users and the links are then written in one transaction. The returned description carries
 * what is needed to log in as either user, along with the second client.
 */
import { contextOf, type Services } from '../frame/context';
import { openReseller } from '../resellers/brands';
import { createResellerUser, EVERY_RIGHT } from '../resellers/reseller-users';
import { companies, companyOf } from '../stores/store-records';
import type { CompanyDescription, CompanyOptions, ResellerDescription } from '../testing/controls-types';
import { generateCompany } from './generate-company';
import { hashSecrets } from './staff';

const SECOND_CLIENT = {
  name: 'Stitch in Time',
  shops: [
    {
      name: 'Market Lane',
      address: '7 Market Lane, Manly NSW 2095',
      phone: '(02) 5550 3307',
      prefix: '',
      letterhead: {
        title: 'Stitch in Time',
        shortTitle: 'Stitch in Time',
        place: 'Stitch in Time, Market Lane',
        replyTo: 'hello@stitchintime.example',
        accounts: 'accounts@stitchintime.example',
        sender: 'Stitch',
        taxLabel: 'Includes GST',
        logo: '',
        website: '',
      },
    },
  ],
};

interface Options {
  /** Where the reseller's users log in, and the second client's staff. */
  mailDomains: [string, string];
  secondClient: CompanyOptions;
}

/** Puts the company under a reseller with credit, another client, and a user who is limited to the first store. */
export async function addReseller(
  services: Services,
  first: CompanyDescription,
  { mailDomains: [ownDomain, mailDomain], secondClient }: Options,
): Promise<ResellerDescription> {
  const { password } = first;
  // The later spread wins, so the name and shops of SECOND_CLIENT replace those in the options.
  // Both companies and the reseller's users share one password.
  const second = await generateCompany(services, { ...secondClient, ...SECOND_CLIENT, mailDomain, password, seed: 2 });
  const { passwordHash } = await hashSecrets(password);
  const [userName, limitedUserName] = [`partner@${ownDomain}`, `support@${ownDomain}`];
  const context = contextOf(services);

  // The callback awaits nothing, so whatever is asynchronous has to be finished before this point.
  return services.db.transaction(() => {
    const fields = { Name: 'Coastline Retail Systems', Email: userName, TextMessageBalance: 2000 };
    const { ResellerId } = openReseller(context, fields);
    createResellerUser(context, { ResellerId, Email: userName, passwordHash }, EVERY_RIGHT);
    createResellerUser(
      context,
      { ResellerId, Email: limitedUserName, passwordHash },
      { canApplySMSCredits: false, canViewUsers: false, canEditUsers: false, stores: JSON.stringify([first.storeId]) },
    );
    for (const { companyId } of [first, second]) {
      // The reseller's context belongs to no client, so each company's id is put in before its
      // record is looked up and changed.
      const client = { ...context, companyId };
      companies.update(client, companyOf(client), { ResellerId });
    }
    return { resellerId: ResellerId, userName, limitedUserName, secondClient: second };
  });
}
