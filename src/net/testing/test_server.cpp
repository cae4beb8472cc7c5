#include "net/testing/test_server.h"

#include <arpa/inet.h>
#include <gnutls/crypto.h>
#include <gnutls/gnutls.h>
#include <gnutls/x509.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>
#include <zlib.h>

#include <stdexcept>

namespace net {

std::string TestRequest::Header(const std::string& name) const {
  for (const auto& [key, value] : Headers) {
    if (strcasecmp(key.c_str(), name.c_str()) == 0) return value;
  }
  return "";
}

struct TestConnection::Tls {
  ~Tls() {
    if (session) gnutls_deinit(session);
    gnutls_certificate_free_credentials(credentials);
  }
  gnutls_session_t session = nullptr;
  gnutls_certificate_credentials_t credentials = nullptr;
};

TestConnection::TestConnection(int descriptor, int number) : _descriptor(descriptor), _number(number) {}

TestConnection::~TestConnection() {
  _tls.reset();
  close(_descriptor);
}

bool TestConnection::Secure(const TestIdentity& identity) {
  const auto datum = [](const std::string& text) {
    return gnutls_datum_t{reinterpret_cast<unsigned char*>(const_cast<char*>(text.data())), unsigned(text.size())};
  };
  const gnutls_datum_t certificate = datum(identity.CertificatePem);
  const gnutls_datum_t key = datum(identity.KeyPem);
  const gnutls_datum_t authority = datum(identity.ClientAuthorityPem);
  _tls = std::make_unique<Tls>();
  gnutls_certificate_allocate_credentials(&_tls->credentials);
  gnutls_certificate_set_x509_key_mem(_tls->credentials, &certificate, &key, GNUTLS_X509_FMT_PEM);
  gnutls_init(&_tls->session, GNUTLS_SERVER | GNUTLS_NO_SIGNAL | GNUTLS_POST_HANDSHAKE_AUTH);
  gnutls_set_default_priority(_tls->session);
  if (!identity.LateVersion.empty()) {
    const std::string priority = "NORMAL:-VERS-ALL:+VERS-" + identity.LateVersion;
    gnutls_priority_set_direct(_tls->session, priority.c_str(), nullptr);
  }
  gnutls_credentials_set(_tls->session, GNUTLS_CRD_CERTIFICATE, _tls->credentials);
  if (!identity.ClientAuthorityPem.empty()) {
    gnutls_certificate_set_x509_trust_mem(_tls->credentials, &authority, GNUTLS_X509_FMT_PEM);
    if (identity.LateVersion.empty()) gnutls_certificate_server_set_request(_tls->session, GNUTLS_CERT_REQUEST);
  }
  gnutls_transport_set_int(_tls->session, _descriptor);
  int result;
  do {
    result = gnutls_handshake(_tls->session);
  } while (result < 0 && !gnutls_error_is_fatal(result));
  if (result == GNUTLS_E_FATAL_ALERT_RECEIVED) _alert = gnutls_alert_get(_tls->session);
  return result >= 0;
}

bool TestConnection::AskForCertificate() {
  gnutls_certificate_server_set_request(_tls->session, GNUTLS_CERT_REQUIRE);
  const bool isNew = gnutls_protocol_get_version(_tls->session) == GNUTLS_TLS1_3;
  if (!isNew && gnutls_rehandshake(_tls->session) < 0) return false;
  int result;
  do {
    result = isNew ? gnutls_reauth(_tls->session, 0) : gnutls_handshake(_tls->session);
  } while (result < 0 && !gnutls_error_is_fatal(result));
  return result >= 0;
}

void TestConnection::ChangeKeys() { gnutls_session_key_update(_tls->session, GNUTLS_KU_PEER); }

std::string TestConnection::ServerName() const {
  char name[256];
  std::size_t size = sizeof name;
  unsigned type;
  return _tls && gnutls_server_name_get(_tls->session, name, &size, &type, 0) >= 0 ? name : "";
}

std::string TestConnection::ClientCertificateName() const {
  unsigned count = 0;
  const gnutls_datum_t* certificates = _tls ? gnutls_certificate_get_peers(_tls->session, &count) : nullptr;
  if (!certificates) return "";
  gnutls_x509_crt_t certificate;
  gnutls_x509_crt_init(&certificate);
  gnutls_x509_crt_import(certificate, certificates, GNUTLS_X509_FMT_DER);
  char name[256];
  std::size_t size = sizeof name;
  gnutls_x509_crt_get_dn_by_oid(certificate, GNUTLS_OID_X520_COMMON_NAME, 0, 0, name, &size);
  gnutls_x509_crt_deinit(certificate);
  return std::string(name, size);
}

bool TestConnection::Fill() {
  char data[16384];
  ssize_t count;
  do {
    count = _tls ? gnutls_record_recv(_tls->session, data, sizeof data) : recv(_descriptor, data, sizeof data, 0);
  } while (_tls && count == GNUTLS_E_AGAIN);  // the client has changed its keys
  if (_tls && count == GNUTLS_E_FATAL_ALERT_RECEIVED) _alert = gnutls_alert_get(_tls->session);
  if (count > 0) _received.append(data, static_cast<std::size_t>(count));
  return count > 0;
}

bool TestConnection::Read(std::string& target, std::size_t count) {
  while (_received.size() < count) {
    if (!Fill()) return false;
  }
  target = _received.substr(0, count);
  _received.erase(0, count);
  return true;
}

std::string TestConnection::ReadLine() {
  std::size_t end;
  while ((end = _received.find('\n')) == std::string::npos) {
    if (!Fill()) return "";
  }
  std::string line = _received.substr(0, end);
  _received.erase(0, end + 1);
  if (line.ends_with('\r')) line.pop_back();
  return line;
}

std::optional<TestRequest> TestConnection::ReadRequest() {
  const std::string first = ReadLine();
  const auto blank = first.find(' ');
  if (blank == std::string::npos) return std::nullopt;
  TestRequest request{first.substr(0, blank), first.substr(blank + 1, first.rfind(' ') - blank - 1), {}, {}};
  for (std::string line; !(line = ReadLine()).empty();) {
    const auto colon = line.find(": ");
    request.Headers.emplace(line.substr(0, colon), colon == std::string::npos ? "" : line.substr(colon + 2));
  }
  const std::string length = request.Header("Content-Length");
  if (!length.empty() && !Read(request.Body, std::stoul(length))) return std::nullopt;
  return request;
}

bool TestConnection::Send(std::string_view data) {
  while (!data.empty()) {
    const ssize_t count = _tls ? gnutls_record_send(_tls->session, data.data(), data.size())
                               : send(_descriptor, data.data(), data.size(), MSG_NOSIGNAL);
    if (count <= 0) return false;
    data.remove_prefix(static_cast<std::size_t>(count));
  }
  return true;
}

void TestConnection::SendPieces(const std::vector<std::string>& pieces) {
  for (const std::string& piece : pieces) {
    Send(piece);
    int unsent = 1;  // until acknowledged
    while (!_tls && unsent > 0) {
      tcp_info info = {};
      socklen_t size = sizeof info;
      if (getsockopt(_descriptor, IPPROTO_TCP, TCP_INFO, &info, &size) != 0) return;
      unsent = static_cast<int>(info.tcpi_unacked);
      if (unsent > 0) std::this_thread::yield();
    }
  }
}

void TestConnection::WaitForEnd() {
  while (Fill()) {
  }
}

void TestConnection::SendAlert(int alert) {
  gnutls_alert_send(_tls->session, GNUTLS_AL_FATAL, static_cast<gnutls_alert_description_t>(alert));
}

void TestConnection::BreakOff() {
  const linger atOnce{1, 0};
  setsockopt(_descriptor, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
}

void TestConnection::HangUp() { shutdown(_descriptor, SHUT_RDWR); }

void TestConnection::Relay(int port) {
  const int target = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in address = {};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<std::uint16_t>(port));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  if (connect(target, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0) {
    pollfd ends[] = {{_descriptor, POLLIN, 0}, {target, POLLIN, 0}};
    char data[65536];
    for (bool isOpen = true; isOpen && poll(ends, 2, -1) > 0;) {
      for (int from = 0; from < 2; ++from) {
        if (!ends[from].revents) continue;
        const ssize_t count = recv(ends[from].fd, data, sizeof data, 0);
        if (count <= 0 || send(ends[1 - from].fd, data, std::size_t(count), MSG_NOSIGNAL) != count) isOpen = false;
      }
    }
  }
  close(target);
}

TestServer::TestServer(Script script, std::optional<TestIdentity> identity)
    : _script(std::move(script)), _identity(std::move(identity)), _listener(socket(AF_INET, SOCK_STREAM, 0)) {
  const int isOn = 1;  // otherwise hundreds of servers in a row would use up all ports
  setsockopt(_listener, SOL_SOCKET, SO_REUSEADDR, &isOn, sizeof isOn);
  sockaddr_in address = {};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  if (bind(_listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(_listener, 64) != 0) {
    throw std::runtime_error("the test server has no port");
  }
  getsockname(_listener, reinterpret_cast<sockaddr*>(&address), &size);
  _port = ntohs(address.sin_port);
  _threads.emplace_back([this] { Accept(); });
}

TestServer::~TestServer() {
  {
    const std::lock_guard guard(_lock);
    _hasEnded = true;
    shutdown(_listener, SHUT_RDWR);
    for (const auto& connection : _connections) shutdown(connection->_descriptor, SHUT_RDWR);
  }
  _threads.front().join();  // no more threads are started after this
  for (auto thread = std::next(_threads.begin()); thread != _threads.end(); ++thread) thread->join();
  close(_listener);
}

void TestServer::Accept() {
  while (true) {
    const int descriptor = accept(_listener, nullptr, nullptr);
    const std::lock_guard guard(_lock);
    if (descriptor < 0 || _hasEnded) {
      if (descriptor >= 0) close(descriptor);
      return;
    }
    const int isOn = 1;
    setsockopt(descriptor, IPPROTO_TCP, TCP_NODELAY, &isOn, sizeof isOn);
    _connections.emplace_back(new TestConnection(descriptor, _connectionCount++));
    _threads.emplace_back([this, connection = _connections.back().get()] { Serve(*connection); });
  }
}

void TestServer::Serve(TestConnection& connection) {
  if (!_identity || connection.Secure(*_identity)) _script(connection);
  if (connection._tls && connection._alert == 0) gnutls_bye(connection._tls->session, GNUTLS_SHUT_WR);
  const std::lock_guard guard(_lock);
  if (connection._alert != 0) _alerts.push_back(connection._alert);
  std::erase_if(_connections, [&](const auto& other) { return other.get() == &connection; });
}

std::vector<int> TestServer::Alerts() const {
  const std::lock_guard guard(_lock);
  return _alerts;
}

std::string TestServer::Address() const {
  return (_identity ? "https://localhost:" : "http://127.0.0.1:") + std::to_string(_port);
}

std::string Answer(int status, std::string_view body, const TestHeaders& headers) {
  std::string text = "HTTP/1.1 " + std::to_string(status) + " Reason\r\n";
  for (const std::string& header : headers) text += header + "\r\n";
  return text + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + std::string(body);
}

std::string Chunked(const std::vector<std::string>& chunks) {
  std::string text;
  for (const std::string& chunk : chunks) {
    char length[20];
    snprintf(length, sizeof length, "%zx\r\n", chunk.size());
    text += length + chunk + "\r\n";
  }
  return text + "0\r\n\r\n";
}

namespace {

std::string Compress(std::string_view text, int windowBits) {
  z_stream stream = {};
  deflateInit2(&stream, 6, Z_DEFLATED, windowBits, 8, Z_DEFAULT_STRATEGY);
  std::string result(deflateBound(&stream, text.size()) + 32, '\0');
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
  stream.avail_in = static_cast<uInt>(text.size());
  stream.next_out = reinterpret_cast<Bytef*>(result.data());
  stream.avail_out = static_cast<uInt>(result.size());
  deflate(&stream, Z_FINISH);
  result.resize(stream.total_out);
  deflateEnd(&stream);
  return result;
}

std::string Md5(const std::string& text) {
  unsigned char digest[16];
  gnutls_hash_fast(GNUTLS_DIG_MD5, text.data(), text.size(), digest);
  std::string result;
  for (const unsigned char byte : digest) {
    char digits[3];
    snprintf(digits, sizeof digits, "%02x", byte);
    result += digits;
  }
  return result;
}

}  // namespace

std::string Gzip(std::string_view text) { return Compress(text, 15 + 16); }
std::string Deflate(std::string_view text, bool hasWrapper) { return Compress(text, hasWrapper ? 15 : -15); }

std::string Between(const std::string& text, const std::string& start, const std::string& ends) {
  const auto at = text.find(start);
  if (at == text.npos) return "";
  const auto begin = at + start.size();
  return text.substr(begin, text.find_first_of(ends, begin) - begin);
}

std::string DigestChallenge(const std::string& nonce) {
  return "WWW-Authenticate: Digest realm=\"cellar\", qop=\"auth\", nonce=\"" + nonce + "\", opaque=\"xyz\"";
}

bool IsDigestAnswer(const std::string& authorization, const std::string& method, const std::string& nonce,
                    const std::string& user, const std::string& password) {
  const auto part = [&](const std::string& name) -> std::string {
    auto at = authorization.find(" " + name + "=");
    if (at == std::string::npos) return "";
    at += name.size() + 2;
    const bool isQuoted = authorization[at] == '"';
    const auto end = isQuoted ? authorization.find('"', at + 1) : authorization.find_first_of(", ", at);
    return authorization.substr(at + isQuoted, end - at - isQuoted);
  };
  const std::string expected = Md5(Md5(user + ":cellar:" + password) + ":" + nonce + ":" + part("nc") + ":" +
                                   part("cnonce") + ":auth:" + Md5(method + ":" + part("uri")));
  return authorization.starts_with("Digest ") && part("nonce") == nonce && part("opaque") == "xyz" &&
         part("response") == expected;
}

std::string TestGuard::Refuse(const TestRequest& request, std::string_view page) {
  const std::string authorization = request.Header(_isProxy ? "Proxy-Authorization" : "Authorization");
  const std::lock_guard guard(_lock);
  if (!authorization.empty() && Knows(request, authorization)) return "";
  std::string question = "WWW-Authenticate: Basic realm=\"cellar\"";
  if (_wantsDigest) {
    const std::string nonce = "n" + std::to_string(_lastCounts.size());
    _lastCounts[nonce] = 0;
    question = DigestChallenge(nonce);
  }
  if (_isProxy) question.replace(0, 3, "Proxy");
  return Answer(_isProxy ? 407 : 401, page, {question});
}

bool TestGuard::Knows(const TestRequest& request, const std::string& authorization) {
  constexpr int MaxAnswers = 20;
  if (!_wantsDigest) {
    const bool isKnown = authorization == "Basic YWRhOnNlY3JldA==";
    if (!isKnown) ++_wrongAnswers;
    return isKnown;
  }
  const std::string nonce = Between(authorization, " nonce=\"", "\"");
  const auto last = _lastCounts.find(nonce);
  if (last == _lastCounts.end() || !IsDigestAnswer(authorization, request.Method, nonce, "ada", "secret")) {
    ++_wrongAnswers;
    return false;
  }
  const int count = std::stoi(Between(authorization, " nc=", ", "), nullptr, 16);
  if (count <= last->second || count > MaxAnswers) return false;
  last->second = count;
  return true;
}

TestServer::Script TunnelProxy(std::function<std::string(const TestRequest&)> refuse) {
  return [refuse](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      if (const std::string refusal = refuse ? refuse(*request) : ""; !refusal.empty()) {
        client.Send(refusal);
        continue;
      }
      client.Send("HTTP/1.1 200 Connection established\r\n\r\n");
      return client.Relay(std::stoi(request->Target.substr(request->Target.rfind(':') + 1)));
    }
  };
}

}  // namespace net
