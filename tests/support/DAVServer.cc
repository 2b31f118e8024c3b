/*
 * Sets up a folder under /tmp with log-ins, a certificate, open file folders and a configuration,
 * then runs Apache from it in the foreground. The constructor has to finish all of that before it
 * calls start(), which merely points the server at the folder. put() and get() go straight to the
 * disk, past the server, while requests() reads the log it writes. Stopping ends the process but
 * leaves folder and ports, so start() can bring the same server back until the destructor removes
 * the folder.
 */
#include "tests/support/DAVServer.h"

#include <glib.h>
#include <stdlib.h>
#include <unistd.h>

#include <fstream>
#include <set>
#include <sstream>
#include <stdexcept>

namespace {

namespace fs = std::filesystem;

// Relative paths count from ServerRoot, and the ${...} names are filled from the Define lines that
// the constructor writes ahead of this text. The proxy's own CustomLog takes the place of the
// general one there, which is how its lines get their prefix.
constexpr const char* kConfiguration = R"(
ServerName 127.0.0.1
ServerRoot ${FOLDER}
DefaultRuntimeDir ${FOLDER}
PidFile pid
ErrorLog errors.log
DocumentRoot files
DavLockDB locks/locks
StartServers 1
ServerLimit 1
ThreadsPerChild 32
MaxRequestWorkers 32
LimitRequestBody 0
CustomLog requests.log "%r %>s"
Listen 127.0.0.1:${SECURE_PORT}
Listen 127.0.0.1:${PROXY_PORT}
Listen 127.0.0.1:${PORT}
<Directory ${FOLDER}/files>
  Dav On
</Directory>
<Location /plain>
  AllowMethods GET
</Location>
<Location /basic>
  AuthType Basic
  AuthName basic
  AuthUserFile basic.passwords
  Require valid-user
</Location>
<Location /digest>
  AuthType Digest
  AuthName digest
  AuthUserFile digest.passwords
  Require valid-user
</Location>
<VirtualHost 127.0.0.1:${SECURE_PORT}>
  SSLEngine on
  SSLCertificateFile certificate.pem
  SSLCertificateKeyFile key.pem
</VirtualHost>
<VirtualHost 127.0.0.1:${PROXY_PORT}>
  CustomLog requests.log "proxy %r %>s"
  ProxyRequests On
  AllowCONNECT ${SECURE_PORT}
  <Proxy *>
    AuthType Basic
    AuthName proxy
    AuthUserFile basic.passwords
    Require valid-user
  </Proxy>
</VirtualHost>
)";

void run(const std::string& command) {
  if (std::system(command.c_str()) != 0) throw std::runtime_error("failed: " + command);
}

// Digest files hold the MD5 of "user:realm:password", so the realm here has to match AuthName in
// the configuration. The certificate names the address as subjectAltName, since clients compare
// that with the host they connect to.
void makePasswordsAndCertificate(const fs::path& folder) {
  const std::string user = DAVServer::kUser, password = DAVServer::kPassword;
  std::string secret = user;
  secret.append(":digest:").append(password);
  char* digest = g_compute_checksum_for_string(G_CHECKSUM_MD5, secret.c_str(), -1);
  std::ofstream(folder / "digest.passwords") << user << ":digest:" << digest << '\n';
  g_free(digest);
  run("cd " + folder.string() + " && echo " + user + ":$(openssl passwd -apr1 " + password + ") > basic.passwords" +
      " && openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj /CN=127.0.0.1"
      " -addext subjectAltName=IP:127.0.0.1 -keyout key.pem -out certificate.pem 2> /dev/null");
}

// Climbs to the first folder that exists and creates downwards from there. The rights are set
// afterwards because the umask would cut them at creation; folders that exist keep theirs.
void makeOpenFolder(const fs::path& folder) {
  if (fs::exists(folder)) return;
  makeOpenFolder(folder.parent_path());
  fs::create_directory(folder);
  fs::permissions(folder, fs::perms::all);
}

}  // namespace

DAVServer::DAVServer(const std::string& moreConfiguration) {
  // The set drops a port that is offered twice, so the loop runs until three differ. Being sorted,
  // 4003, 4001 and 4002 become 4001 for plain, 4002 for TLS and 4003 for the proxy.
  std::set<int> ports;
  while (ports.size() < 3) ports.insert(TestServer::freePort());
  port_ = *ports.begin(), securePort_ = *std::next(ports.begin()), proxyPort_ = *ports.rbegin();

  char name[] = "/tmp/marqel-dav-XXXXXX";
  if (!mkdtemp(name)) throw std::runtime_error("there is no folder for the server");
  folder_ = name;
  // mkdtemp() gives rights to the owner alone, which would shut that user out.
  fs::permissions(folder_, fs::perms(0755));  // under root the server works as "nobody"
  for (const char* room : {"locks", "files/basic", "files/digest", "files/plain"}) makeOpenFolder(folder_ / room);
  makePasswordsAndCertificate(folder_);
  for (const char* file : {"basic.passwords", "digest.passwords"}) fs::permissions(folder_ / file, fs::perms(0644));

  std::ofstream configuration(folder_ / "server.conf");
  for (const std::string module :
       {"mpm_event", "authn_core", "authz_core", "authn_file", "authz_user", "auth_basic", "auth_digest", "dav",
        "dav_fs", "ssl", "proxy", "proxy_http", "proxy_connect", "allowmethods"})
    configuration << "LoadModule " << module << "_module /usr/lib/apache2/modules/mod_" << module << ".so\n";
  if (geteuid() == 0) configuration << "User nobody\nGroup nogroup\n";
  // The Defines must come before the text that uses them, and the line break that opens
  // kConfiguration ends the last one. std::endl also flushes: the stream is still open when
  // start() runs, and the server would otherwise find a file cut short.
  configuration << "Define FOLDER " << folder_.string() << "\nDefine PORT " << port_ << "\nDefine SECURE_PORT "
                << securePort_ << "\nDefine PROXY_PORT " << proxyPort_ << kConfiguration << moreConfiguration
                << std::endl;

  setenv("SSL_CERT_FILE", (folder_ / "certificate.pem").c_str(), 1);
  start();
}

DAVServer::~DAVServer() {
  // The server goes first, as it still writes its logs and locks into the folder. With the error
  // code remove_all() reports failure without throwing, which would end the program in a
  // destructor.
  stop();
  unsetenv("SSL_CERT_FILE");
  std::error_code ignored;
  fs::remove_all(folder_, ignored);
}

void DAVServer::start() {
  // With -DFOREGROUND Apache doesn't detach, so the process started here stays the server itself.
  process_.emplace(std::vector<std::string>{"/usr/sbin/apache2", "-f", folder_ / "server.conf", "-DFOREGROUND"}, port_);
}

std::string DAVServer::url(const std::string& path) const {
  return "http://127.0.0.1:" + std::to_string(port_) + "/" + path;
}
std::string DAVServer::secureURL(const std::string& path) const {
  return "https://127.0.0.1:" + std::to_string(securePort_) + "/" + path;
}
std::string DAVServer::proxyURL() const { return "http://127.0.0.1:" + std::to_string(proxyPort_); }

void DAVServer::put(const std::string& path, const std::string& bytes) const {
  makeOpenFolder(file(path).parent_path());
  // The temporary stream closes at the end of this statement, so the bytes are on disk before the
  // rights change.
  std::ofstream(file(path), std::ios::binary) << bytes;
  fs::permissions(file(path), fs::perms(0666));
}

// A missing file and an empty one both give "".
std::string DAVServer::get(const std::string& path) const {
  std::ostringstream bytes;
  bytes << std::ifstream(file(path), std::ios::binary).rdbuf();
  return bytes.str();
}

std::vector<std::string> DAVServer::requests() const {
  std::vector<std::string> lines;
  std::ifstream log(folder_ / "requests.log");
  for (std::string line; std::getline(log, line);) {
    // Cuts " HTTP/1." and the digit behind it, nine characters: "GET /a.pdf HTTP/1.1 200" becomes
    // "GET /a.pdf 200".
    if (const size_t version = line.rfind(" HTTP/1."); version != line.npos) line.erase(version, 9);
    lines.push_back(line);
  }
  return lines;
}
