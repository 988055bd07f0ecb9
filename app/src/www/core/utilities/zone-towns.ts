/**
 * The towns of each Windows zone by country, from CLDR's table, the main town first. A town whose zone has since got a name
 * of its own, which the store's form does not offer, also stands where its shops find it.
 */
export const ZONE_TOWNS: Partial<Record<string, string>> = {
  'UTC-11': 'AS Pacific/Pago_Pago, NU Pacific/Niue, UM Pacific/Midway',
  'Hawaiian Standard Time':
    'US Pacific/Honolulu America/Adak, CK Pacific/Rarotonga, PF Pacific/Tahiti, UM Pacific/Johnston',
  'Alaskan Standard Time':
    'US America/Anchorage America/Juneau America/Metlakatla America/Nome America/Sitka America/Yakutat',
  'Pacific Standard Time':
    'US America/Los_Angeles, CA America/Vancouver America/Dawson America/Whitehorse, MX America/Tijuana',
  'US Mountain Standard Time':
    'US America/Phoenix, CA America/Creston America/Dawson_Creek America/Fort_Nelson, MX America/Hermosillo',
  'Mountain Standard Time':
    'US America/Denver America/Boise, CA America/Edmonton America/Cambridge_Bay America/Inuvik America/Yellowknife, MX America/Mazatlan America/Ciudad_Juarez America/Ojinaga',
  'Central America Standard Time':
    'GT America/Guatemala, BZ America/Belize, CR America/Costa_Rica, EC Pacific/Galapagos, HN America/Tegucigalpa, NI America/Managua, SV America/El_Salvador',
  'Central Standard Time':
    'US America/Chicago America/Indiana/Knox America/Indiana/Tell_City America/Menominee America/North_Dakota/Beulah America/North_Dakota/Center America/North_Dakota/New_Salem, CA America/Winnipeg America/Rankin_Inlet America/Resolute America/Rainy_River, MX America/Mexico_City America/Bahia_Banderas America/Merida America/Monterrey America/Chihuahua  America/Matamoros America/Ojinaga',
  'Canada Central Standard Time': 'CA America/Regina America/Swift_Current',
  'SA Pacific Standard Time':
    'CO America/Bogota, BR America/Rio_Branco America/Eirunepe, CA America/Coral_Harbour, EC America/Guayaquil, JM America/Jamaica, KY America/Cayman, PA America/Panama, PE America/Lima',
  'Eastern Standard Time':
    'US America/New_York America/Detroit America/Indiana/Petersburg America/Indiana/Vincennes America/Indiana/Winamac America/Kentucky/Monticello America/Louisville, BS America/Nassau, CA America/Toronto America/Iqaluit America/Montreal America/Nipigon America/Pangnirtung America/Thunder_Bay, CU America/Havana, HT America/Port-au-Prince, MX America/Cancun, TC America/Grand_Turk',
  'US Eastern Standard Time': 'US America/Indianapolis America/Indiana/Marengo America/Indiana/Vevay',
  'Atlantic Standard Time':
    'CA America/Halifax America/Glace_Bay America/Goose_Bay America/Moncton, BM Atlantic/Bermuda, GL America/Thule',
  'Central Brazilian Standard Time': 'BR America/Cuiaba America/Campo_Grande',
  'SA Western Standard Time':
    'BO America/La_Paz, AG America/Antigua, AI America/Anguilla, AW America/Aruba, BB America/Barbados, BL America/St_Barthelemy, BQ America/Kralendijk, BR America/Manaus America/Boa_Vista America/Porto_Velho, CA America/Blanc-Sablon, CW America/Curacao, DM America/Dominica, DO America/Santo_Domingo, GD America/Grenada, GP America/Guadeloupe, GY America/Guyana, KN America/St_Kitts, LC America/St_Lucia, MF America/Marigot, MQ America/Martinique, MS America/Montserrat, PR America/Puerto_Rico, SX America/Lower_Princes, TT America/Port_of_Spain, VC America/St_Vincent, VG America/Tortola, VI America/St_Thomas',
  'Pacific SA Standard Time': 'CL America/Santiago America/Punta_Arenas America/Coyhaique',
  'Argentina Standard Time':
    'AR America/Buenos_Aires America/Argentina/La_Rioja America/Argentina/Rio_Gallegos America/Argentina/Salta America/Argentina/San_Juan America/Argentina/San_Luis America/Argentina/Tucuman America/Argentina/Ushuaia America/Catamarca America/Cordoba America/Jujuy America/Mendoza',
  'SA Eastern Standard Time':
    'GF America/Cayenne, BR America/Araguaina America/Fortaleza America/Belem America/Maceio America/Recife America/Santarem, FK Atlantic/Stanley, SR America/Paramaribo',
  'UTC-02': 'BR America/Noronha, GS Atlantic/South_Georgia',
  'Azores Standard Time': 'PT Atlantic/Azores, GL America/Scoresbysund',
  'Morocco Standard Time': 'MA Africa/Casablanca, EH Africa/El_Aaiun',
  'GMT Standard Time':
    'GB Europe/London, ES Atlantic/Canary, FO Atlantic/Faeroe, GG Europe/Guernsey, IE Europe/Dublin, IM Europe/Isle_of_Man, JE Europe/Jersey, PT Europe/Lisbon Atlantic/Madeira',
  'Greenwich Standard Time':
    'IS Atlantic/Reykjavik, BF Africa/Ouagadougou, CI Africa/Abidjan, GH Africa/Accra, GL America/Danmarkshavn, GM Africa/Banjul, GN Africa/Conakry, GW Africa/Bissau, LR Africa/Monrovia, ML Africa/Bamako, MR Africa/Nouakchott, SH Atlantic/St_Helena, SL Africa/Freetown, SN Africa/Dakar, ST Africa/Sao_Tome, TG Africa/Lome',
  'W. Europe Standard Time':
    'DE Europe/Berlin Europe/Busingen, AD Europe/Andorra, AT Europe/Vienna, CH Europe/Zurich, GI Europe/Gibraltar, IT Europe/Rome, LI Europe/Vaduz, LU Europe/Luxembourg, MC Europe/Monaco, MT Europe/Malta, NL Europe/Amsterdam, NO Europe/Oslo, SE Europe/Stockholm, SJ Arctic/Longyearbyen, SM Europe/San_Marino, VA Europe/Vatican',
  'Central Europe Standard Time':
    'HU Europe/Budapest, AL Europe/Tirane, CZ Europe/Prague, ME Europe/Podgorica, RS Europe/Belgrade, SI Europe/Ljubljana, SK Europe/Bratislava',
  'Romance Standard Time': 'FR Europe/Paris, BE Europe/Brussels, DK Europe/Copenhagen, ES Europe/Madrid Africa/Ceuta',
  'Central European Standard Time': 'PL Europe/Warsaw, BA Europe/Sarajevo, HR Europe/Zagreb, MK Europe/Skopje',
  'W. Central Africa Standard Time':
    'NG Africa/Lagos, AO Africa/Luanda, BJ Africa/Porto-Novo, CD Africa/Kinshasa, CF Africa/Bangui, CG Africa/Brazzaville, CM Africa/Douala, DZ Africa/Algiers, GA Africa/Libreville, GQ Africa/Malabo, NE Africa/Niamey, TD Africa/Ndjamena, TN Africa/Tunis',
  'GTB Standard Time': 'RO Europe/Bucharest, CY Asia/Nicosia Asia/Famagusta, GR Europe/Athens',
  'South Africa Standard Time':
    'ZA Africa/Johannesburg, BI Africa/Bujumbura, BW Africa/Gaborone, CD Africa/Lubumbashi, LS Africa/Maseru, MW Africa/Blantyre, MZ Africa/Maputo, RW Africa/Kigali, SZ Africa/Mbabane, ZM Africa/Lusaka, ZW Africa/Harare',
  'FLE Standard Time':
    'FI Europe/Helsinki, AX Europe/Mariehamn, BG Europe/Sofia, EE Europe/Tallinn, LT Europe/Vilnius, LV Europe/Riga, UA Europe/Kiev Europe/Uzhgorod Europe/Zaporozhye',
  'Kaliningrad Standard Time': 'RU Europe/Kaliningrad, BY Europe/Minsk',
  'Arab Standard Time': 'SA Asia/Riyadh, BH Asia/Bahrain, KW Asia/Kuwait, QA Asia/Qatar, YE Asia/Aden',
  'E. Africa Standard Time':
    'KE Africa/Nairobi, DJ Africa/Djibouti, ER Africa/Asmera, ET Africa/Addis_Ababa, KM Indian/Comoro, MG Indian/Antananarivo, SD Africa/Khartoum, SO Africa/Mogadishu, SS Africa/Juba, TZ Africa/Dar_es_Salaam, UG Africa/Kampala, YT Indian/Mayotte',
  'Arabian Standard Time': 'AE Asia/Dubai, OM Asia/Muscat',
  'Russian Standard Time':
    'RU Europe/Moscow Europe/Kirov Europe/Samara Europe/Saratov Europe/Volgograd Europe/Astrakhan Europe/Ulyanovsk, UA Europe/Simferopol',
  'Mauritius Standard Time': 'MU Indian/Mauritius, RE Indian/Reunion, SC Indian/Mahe',
  'West Asia Standard Time':
    'UZ Asia/Tashkent Asia/Samarkand, KZ Asia/Oral Asia/Almaty Asia/Aqtau Asia/Aqtobe Asia/Atyrau Asia/Qostanay, MV Indian/Maldives, TF Indian/Kerguelen, TJ Asia/Dushanbe, TM Asia/Ashgabat',
  'Central Asia Standard Time':
    'KG Asia/Bishkek, CN Asia/Urumqi, IO Indian/Chagos, KZ Asia/Almaty Asia/Qostanay Asia/Qyzylorda',
  'Bangladesh Standard Time': 'BD Asia/Dhaka, BT Asia/Thimphu',
  'Myanmar Standard Time': 'CC Indian/Cocos, MM Asia/Rangoon',
  'SE Asia Standard Time':
    'TH Asia/Bangkok, CX Indian/Christmas, ID Asia/Jakarta Asia/Pontianak, KH Asia/Phnom_Penh, LA Asia/Vientiane, MN Asia/Hovd, VN Asia/Saigon',
  'N. Central Asia Standard Time': 'RU Asia/Novosibirsk Asia/Omsk Asia/Tomsk Asia/Barnaul',
  'China Standard Time': 'CN Asia/Shanghai, HK Asia/Hong_Kong, MO Asia/Macau',
  'North Asia Standard Time': 'RU Asia/Krasnoyarsk Asia/Novokuznetsk',
  'Singapore Standard Time':
    'SG Asia/Singapore, BN Asia/Brunei, ID Asia/Makassar, MY Asia/Kuala_Lumpur Asia/Kuching, PH Asia/Manila',
  'W. Australia Standard Time': 'AU Australia/Perth Australia/Eucla',
  'Ulaanbaatar Standard Time': 'MN Asia/Ulaanbaatar Asia/Choibalsan',
  'Tokyo Standard Time': 'JP Asia/Tokyo, ID Asia/Jayapura, PW Pacific/Palau, TL Asia/Dili',
  'Korea Standard Time': 'KR Asia/Seoul, KP Asia/Pyongyang',
  'Cen. Australia Standard Time': 'AU Australia/Adelaide Australia/Broken_Hill',
  'E. Australia Standard Time': 'AU Australia/Brisbane Australia/Lindeman',
  'AUS Eastern Standard Time': 'AU Australia/Sydney Australia/Melbourne Australia/Lord_Howe',
  'West Pacific Standard Time':
    'PG Pacific/Port_Moresby Pacific/Bougainville, FM Pacific/Truk, GU Pacific/Guam, MP Pacific/Saipan',
  'Tasmania Standard Time': 'AU Australia/Hobart Australia/Currie',
  'Yakutsk Standard Time': 'RU Asia/Yakutsk Asia/Khandyga Asia/Chita',
  'Central Pacific Standard Time':
    'SB Pacific/Guadalcanal, FM Pacific/Ponape Pacific/Kosrae, NC Pacific/Noumea, VU Pacific/Efate',
  'Vladivostok Standard Time': 'RU Asia/Vladivostok Asia/Ust-Nera Asia/Sakhalin',
  'New Zealand Standard Time': 'NZ Pacific/Auckland Pacific/Chatham',
  'UTC+12':
    'KI Pacific/Tarawa, MH Pacific/Majuro Pacific/Kwajalein, NR Pacific/Nauru, TV Pacific/Funafuti, UM Pacific/Wake, WF Pacific/Wallis',
};
