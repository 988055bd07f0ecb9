import Fastify from 'fastify';

const url = await Fastify().listen({ port: Number(process.env.PORT ?? 4200) });
console.log(`Listening on ${url}`);
