const backend = { target: `http://127.0.0.1:${process.env.API_PORT ?? 4201}` };

export default { '/api/**': backend, '/proxy/**': backend };
