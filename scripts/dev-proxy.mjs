const backend = { target: `http://127.0.0.1:${process.env.API_PORT ?? 4201}` };

// "/api/recurring" is a page of the interface.
export default { '^/api/(?!recurring$)': backend, '/proxy/**': backend };
