#include "net/http/http_tls_client.h"

#include <fmt/format.h>
#include <gnutls/gnutls.h>
#include <gnutls/x509.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <mutex>
#include <utility>

#include "engine/base/errors.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

int Check(int result, std::string_view what) {
  if (result < 0) throw engine::IoError(fmt::format("TLS: {}: {}", what, gnutls_strerror(result)));
  return result;
}

gnutls_datum_t ToDatum(std::string_view text) {
  return {reinterpret_cast<unsigned char*>(const_cast<char*>(text.data())), static_cast<unsigned>(text.size())};
}

// Why the last verifier on this thread rejected a certificate, for the error message.
thread_local std::string dislike;

void NoteDislike(unsigned status) {
  gnutls_datum_t text{};  // "The certificate is NOT trusted. The certificate issuer is unknown. "
  if (gnutls_certificate_verification_status_print(status, GNUTLS_CRT_X509, &text, 0) < 0) return;
  dislike = HttpExtensions::Trim({reinterpret_cast<const char*>(text.data), text.size});
  gnutls_free(text.data);
}

struct Certificates {
  ~Certificates() {
    for (gnutls_x509_crt_t certificate : list) gnutls_x509_crt_deinit(certificate);
  }
  std::vector<gnutls_x509_crt_t> list;
};

}  // namespace

class DefaultCertificateVerifier::TrustList {
 public:
  explicit TrustList(const std::string* file) {
    Check(gnutls_x509_trust_list_init(&_list, 0), "trusted certificates");
    const int count =
        file ? gnutls_x509_trust_list_add_trust_file(_list, file->c_str(), nullptr, GNUTLS_X509_FMT_PEM, 0, 0)
             : gnutls_x509_trust_list_add_system_trust(_list, 0, 0);
    if (count > 0) return;
    gnutls_x509_trust_list_deinit(_list, 1);
    throw engine::IoError(fmt::format("{}: no trusted certificates", file ? *file : "the system's trust store"));
  }
  ~TrustList() { gnutls_x509_trust_list_deinit(_list, 1); }
  TrustList(const TrustList&) = delete;

  gnutls_x509_trust_list_t Get() const { return _list; }

 private:
  gnutls_x509_trust_list_t _list;
};

DefaultCertificateVerifier::DefaultCertificateVerifier() {
  static std::mutex lock;
  static auto* system = new std::shared_ptr<const TrustList>;  // read once, because there are many; outlives main
  const std::lock_guard guard(lock);
  if (!*system) *system = std::make_shared<TrustList>(nullptr);
  _trusted = *system;
}

DefaultCertificateVerifier::DefaultCertificateVerifier(const std::string& file)
    : _trusted(std::make_shared<TrustList>(&file)) {}

bool DefaultCertificateVerifier::IsValid(const Uri& target, const CertificateChain& chain) {
  Certificates certificates;
  for (const Bytes& der : chain) {
    const gnutls_datum_t datum = ToDatum(AsText(der));
    gnutls_x509_crt_t certificate;
    Check(gnutls_x509_crt_init(&certificate), "a certificate");
    certificates.list.push_back(certificate);
    if (gnutls_x509_crt_import(certificate, &datum, GNUTLS_X509_FMT_DER) < 0) return false;
  }
  if (certificates.list.empty()) return false;

  const std::string host = target.DnsHost();
  const gnutls_datum_t name = ToDatum(host);
  const gnutls_datum_t purpose = ToDatum(GNUTLS_KP_TLS_WWW_SERVER);
  gnutls_typed_vdata_st required[] = {{GNUTLS_DT_DNS_HOSTNAME, name.data, name.size},
                                      {GNUTLS_DT_KEY_PURPOSE_OID, purpose.data, purpose.size}};
  unsigned status = 0;
  const int result = gnutls_x509_trust_list_verify_crt2(_trusted->Get(), certificates.list.data(),
                                                        static_cast<unsigned>(certificates.list.size()), required, 2, 0,
                                                        &status, nullptr);
  if (result >= 0 && status != 0) NoteDislike(status);
  return result >= 0 && status == 0;
}

// gnutls calls back from C, so exceptions thrown by the callbacks are stored until it has returned.
//
// The server may change its keys at any time, which corrupts gnutls if another thread is using the session. So the
// threads take turns, and wait for the network only between their calls.
class HttpTlsClient::Session {
 public:
  Session(std::shared_ptr<Stream> inner, Verify verify, std::shared_ptr<ClientCredentialsProvider> credentials)
      : _inner(std::move(inner)), _verify(std::move(verify)), _provider(std::move(credentials)) {
    Check(gnutls_certificate_allocate_credentials(&_credentials), "credentials");
    gnutls_certificate_set_verify_function(_credentials, VerifyServer);
    gnutls_certificate_set_retrieve_function(_credentials, RetrieveOwnCertificate);
    // No tickets: sessions are not resumed, and a client with a ticket expects another after each late certificate
    // request.
    constexpr unsigned flags = GNUTLS_CLIENT | GNUTLS_POST_HANDSHAKE_AUTH | GNUTLS_NO_TICKETS;
    if (const int result = gnutls_init(&_session, flags); result < 0) {
      gnutls_certificate_free_credentials(_credentials);
      Check(result, "the session");
    }
    gnutls_session_set_ptr(_session, this);
    gnutls_transport_set_ptr(_session, this);
    gnutls_transport_set_pull_function(_session, Pull);
    gnutls_transport_set_push_function(_session, Push);
    gnutls_set_default_priority(_session);
    gnutls_credentials_set(_session, GNUTLS_CRD_CERTIFICATE, _credentials);
    gnutls_handshake_set_timeout(_session, GNUTLS_INDEFINITE_TIMEOUT);  // the request has its own timeout
  }
  ~Session() {
    gnutls_deinit(_session);
    gnutls_certificate_free_credentials(_credentials);
  }
  Session(const Session&) = delete;

  void Shake(const std::vector<std::string>& serverNames) {
    for (const std::string& name : serverNames) {
      Check(gnutls_server_name_set(_session, GNUTLS_NAME_DNS, name.data(), name.size()), name);
    }
    Finish(gnutls_handshake);
    _verify = nullptr;
  }

  std::int64_t Read(ByteSpan target) {
    if (!_peeked.empty()) {
      const std::size_t count = _peeked.copy(reinterpret_cast<char*>(target.data()), target.size());
      _peeked.erase(0, count);
      return static_cast<std::int64_t>(count);
    }
    while (true) {
      Fetch();
      const auto count = _peekedError ? std::exchange(_peekedError, 0) : Decrypt(target);
      if (count >= 0) return count;
      // Some pages are restricted: the server requests our certificate only when one of them is accessed.
      if (count == GNUTLS_E_REHANDSHAKE || count == GNUTLS_E_REAUTH_REQUEST) {
        const std::lock_guard guard(_writeLock);
        Finish(count == GNUTLS_E_REHANDSHAKE ? gnutls_handshake : ShowCertificate);
        continue;
      }
      if (!gnutls_error_is_fatal(static_cast<int>(count))) continue;
      if (_readResult == 0) _readResult = static_cast<int>(count);  // later errors are less specific
      Fail(_readResult, _readError);
    }
  }

  // May run during a write, so it leaves requests for a certificate to Read.
  std::int64_t Peek(ByteSpan target) {
    while (_peeked.size() < target.size() && !_peekedError) {
      std::uint8_t next;
      const auto count = Decrypt({&next, 1});
      if (count > 0) _peeked += static_cast<char>(next);
      if (count == 0 || (_wanted > 0 && _inner->Peek({&next, 1}) <= 0)) break;
      if (count < 0 && count != GNUTLS_E_AGAIN) _peekedError = count;
      Fetch();
    }
    return static_cast<std::int64_t>(_peeked.copy(reinterpret_cast<char*>(target.data()), target.size()));
  }

  void Write(ByteView data) {
    const std::lock_guard guard(_writeLock);
    while (!data.empty()) {
      Bytes encrypted;
      std::unique_lock turn(_turn);
      _encrypted = &encrypted;
      const auto count = gnutls_record_send(_session, data.data(), data.size());
      _encrypted = nullptr;
      turn.unlock();
      if (count < 0) Fail(static_cast<int>(count), _writeError);
      _inner->Write(encrypted);
      data = data.subspan(static_cast<std::size_t>(count));
    }
  }

  void SayGoodbye() {
    const std::lock_guard turn(_turn);
    gnutls_bye(_session, GNUTLS_SHUT_WR);
  }

 private:
  static Session& Of(gnutls_transport_ptr_t pointer) { return *static_cast<Session*>(pointer); }
  static Session& Of(gnutls_session_t session) { return *static_cast<Session*>(gnutls_session_get_ptr(session)); }

  ssize_t Decrypt(ByteSpan target) {
    const std::lock_guard turn(_turn);
    return gnutls_record_recv(_session, target.data(), target.size());
  }

  // Reads what gnutls lacked in its last call, if anything.
  void Fetch() {
    if (_wanted == 0) return;
    const ByteSpan target = ByteSpan(_buffer).first(std::min(std::exchange(_wanted, 0), _buffer.size()));
    try {
      _fetched = target.first(static_cast<std::size_t>(_inner->Read(target)));
      _hasEnded = _fetched.empty();
    } catch (...) {
      _readError = std::current_exception();
    }
  }

  static int ShowCertificate(gnutls_session_t session) { return gnutls_reauth(session, 0); }

  void Finish(int (*handshake)(gnutls_session_t)) {
    int result;
    do {
      Fetch();
      const std::lock_guard turn(_turn);
      result = handshake(_session);
    } while (result < 0 && !gnutls_error_is_fatal(result));
    if (result < 0) Fail(result, _readError ? _readError : _writeError);
  }

  [[noreturn]] void Fail(int result, const std::exception_ptr& cause) {
    if (_callbackError) std::rethrow_exception(_callbackError);
    if (cause) std::rethrow_exception(cause);
    if (_isRefused) {
      throw engine::IoError(
          fmt::format("the server's certificate was rejected{}{}", dislike.empty() ? "" : ": ", dislike));
    }
    if (result == GNUTLS_E_FATAL_ALERT_RECEIVED) {
      throw engine::IoError(
          fmt::format("TLS: the server reported: {}", gnutls_alert_get_name(gnutls_alert_get(_session))));
    }
    throw engine::IoError(fmt::format("TLS: {}", gnutls_strerror(result)));
  }

  static ssize_t Pull(gnutls_transport_ptr_t pointer, void* data, size_t size) {
    Session& self = Of(pointer);
    if (self._fetched.empty() && !self._hasEnded) {
      if (!self._readError) self._wanted = size;
      errno = self._readError ? EIO : EAGAIN;
      return -1;
    }
    const std::size_t count = std::min(size, self._fetched.size());
    std::copy_n(self._fetched.begin(), count, static_cast<std::uint8_t*>(data));
    self._fetched = self._fetched.subspan(count);
    return static_cast<ssize_t>(count);
  }

  static ssize_t Push(gnutls_transport_ptr_t pointer, const void* data, size_t size) {
    Session& self = Of(pointer);
    const ByteView message(static_cast<const std::uint8_t*>(data), size);
    try {
      if (self._encrypted) {
        self._encrypted->insert(self._encrypted->end(), message.begin(), message.end());
      } else {
        self._inner->Write(message);
      }
      return static_cast<ssize_t>(size);
    } catch (...) {
      self._writeError = std::current_exception();
      errno = EIO;
      return -1;
    }
  }

  static int VerifyServer(gnutls_session_t session) {
    Session& self = Of(session);
    dislike.clear();
    try {
      unsigned count = 0;
      const gnutls_datum_t* const certificates = gnutls_certificate_get_peers(session, &count);
      CertificateChain chain;
      for (unsigned i = 0; certificates && i < count; ++i) {
        chain.emplace_back(certificates[i].data, certificates[i].data + certificates[i].size);
      }
      // An accepted certificate chain stays accepted as long as it does not change.
      self._isRefused = self._verify ? !self._verify(chain) : chain != self._trusted;
      if (!self._isRefused) {
        self._trusted = std::move(chain);
        return 0;
      }
    } catch (...) {
      self._callbackError = std::current_exception();
    }
    gnutls_alert_send(session, GNUTLS_AL_FATAL, GNUTLS_A_USER_CANCELED);
    return -1;
  }

  static int RetrieveOwnCertificate(gnutls_session_t session, const gnutls_datum_t* authorities, int authorityCount,
                                    const gnutls_pk_algorithm_t*, int, gnutls_retr2_st* answer) {
    Session& self = Of(session);
    if (!self._provider) return 0;
    try {
      std::vector<std::string> names;
      for (int i = 0; i < authorityCount; ++i) {
        gnutls_datum_t name;
        if (gnutls_x509_rdn_get2(&authorities[i], &name, 0) < 0) continue;
        names.emplace_back(reinterpret_cast<char*>(name.data), name.size);
        gnutls_free(name.data);
      }
      if (const auto credentials = self._provider->GetClientCredentials(names)) Answer(*credentials, *answer);
      return 0;
    } catch (...) {
      self._callbackError = std::current_exception();
      return -1;
    }
  }

  static void Answer(const ClientCredentials& credentials, gnutls_retr2_st& answer) {
    const gnutls_datum_t keyText = ToDatum(credentials.KeyPem);
    const gnutls_datum_t certificatesText = ToDatum(credentials.CertificatesPem);
    gnutls_x509_privkey_t key;
    Check(gnutls_x509_privkey_init(&key), "a key");
    int result = gnutls_x509_privkey_import(key, &keyText, GNUTLS_X509_FMT_PEM);
    if (result >= 0) {
      result =
          gnutls_x509_crt_list_import2(&answer.cert.x509, &answer.ncerts, &certificatesText, GNUTLS_X509_FMT_PEM, 0);
    }
    if (result < 0) gnutls_x509_privkey_deinit(key);
    Check(result, "the client's credentials");
    answer.cert_type = GNUTLS_CRT_X509;
    answer.key_type = GNUTLS_PRIVKEY_X509;
    answer.key.x509 = key;
    answer.deinit_all = 1;
  }

  const std::shared_ptr<Stream> _inner;
  Verify _verify;  // for the first handshake
  CertificateChain _trusted;
  const std::shared_ptr<ClientCredentialsProvider> _provider;
  gnutls_certificate_credentials_t _credentials;
  gnutls_session_t _session;
  std::mutex _writeLock;
  std::mutex _turn;
  Bytes* _encrypted = nullptr;  // collects what Write will send
  std::size_t _wanted = 0;
  std::array<std::uint8_t, (1 << 14) + 256> _buffer;  // holds the longest record
  ByteView _fetched;                                  // the part of it that gnutls has not taken yet
  bool _hasEnded = false;
  bool _isRefused = false;
  std::string _peeked;  // for the next Read, as is the error after it
  ssize_t _peekedError = 0;
  int _readResult = 0;
  std::exception_ptr _callbackError;
  std::exception_ptr _readError;
  std::exception_ptr _writeError;
};

HttpTlsClient::HttpTlsClient(std::shared_ptr<Stream> inner, const std::vector<std::string>& serverNames, Verify verify,
                             std::shared_ptr<ClientCredentialsProvider> credentials)
    : _session(std::make_unique<Session>(std::move(inner), std::move(verify), std::move(credentials))) {
  _session->Shake(serverNames);
}

HttpTlsClient::~HttpTlsClient() = default;

std::int64_t HttpTlsClient::Read(ByteSpan target) { return _session->Read(target); }
std::int64_t HttpTlsClient::Peek(ByteSpan target) { return _session->Peek(target); }
void HttpTlsClient::Write(ByteView data) { _session->Write(data); }
void HttpTlsClient::Dispose() { _session->SayGoodbye(); }

}  // namespace net
