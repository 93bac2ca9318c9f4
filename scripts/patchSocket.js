// Runs after every install, on whatever Node the machine has.
import { readFileSync, writeFileSync } from 'node:fs';

const FILE =
  'node_modules/react-native-tcp-socket/android/src/main/java/com/asterinet/react/tcpsocket/TcpSocketClient.java';

const CLIENT_MODE = '            ((SSLSocket) socket).setUseClientMode(true);\n';

const CHANGES = [
  // Adds SNI and host name verification. The library checks a certificate's chain but not whose it is: any valid
  // certificate would pass for any host.
  [
    CLIENT_MODE,
    `${CLIENT_MODE}            javax.net.ssl.SSLParameters parameters = ((SSLSocket) socket).getSSLParameters();
            if (!address.matches("[0-9.]+|.*:.*"))
                parameters.setServerNames(Arrays.<javax.net.ssl.SNIServerName>asList(new javax.net.ssl.SNIHostName(address)));
            parameters.setEndpointIdentificationAlgorithm("HTTPS");
            ((SSLSocket) socket).setSSLParameters(parameters);
`,
  ],
  // The library's flag says "closed" from the start, so it never reports a connection that breaks while it reads.
  ['private boolean closed = true;', 'private volatile boolean closed = false;'],
];

let source = readFileSync(FILE, 'utf8');
for (const [before, after] of CHANGES) {
  if (source.includes(after)) continue;
  if (!source.includes(before)) throw new Error(`${FILE} has changed: see whether it still needs this patch.`);
  source = source.replace(before, after);
}
writeFileSync(FILE, source);
