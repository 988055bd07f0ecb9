import type { IncomingMessage } from 'node:http';
import type { FastifyRequest } from 'fastify';
import type { Services } from '../frame/context';
import { bearerOf } from '../frame/proxy';

const COMPANY_PREFIX = /^\/for\/([\w-]+)/;
const COMPANY_COOKIE = /\btest-company=([\w-]+)/;

export function withoutCompanyPrefix({ url = '' }: IncomingMessage): string {
  return url.replace(COMPANY_PREFIX, '');
}

/** The company whose faults and log a request falls under. This grants nothing: rights come from the token alone. */
export async function companyOfCaller({ tokens }: Services, request: FastifyRequest): Promise<string | undefined> {
  return (
    (await tokens.verifyEvenIfExpired(bearerOf(request)))?.CompanyId ??
    COMPANY_PREFIX.exec(request.originalUrl)?.[1] ??
    COMPANY_COOKIE.exec(request.headers.cookie ?? '')?.[1]
  );
}
