// What the developer pages test against. No company has these ids; the local back-end keeps a sample store under one.

export const SAMPLE_COMPANY_ID = '5A3D1E00-7C42-4B1F-9E55-0D2C8B6F4A01';
export const SAMPLE_STORE_ID = '5a3d1e00-7c42-4b1f-9e55-0d2c8b6f4a02';
export const SAMPLE_SEARCH = 'a';
