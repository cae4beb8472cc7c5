// TLS for connections: server verification, client certificates, and the encrypted stream itself.
//
//   auto verifier = std::make_shared<DefaultCertificateVerifier>("own-root.pem");   // trust this authority alone
//   request->CertificateVerifier = verifier;
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "net/http/types.h"
#include "net/io/stream.h"
#include "net/io/uri.h"

namespace net {

// Called on worker threads, once for each new connection.
class CertificateVerifier {
 public:
  virtual ~CertificateVerifier() = default;
  virtual bool IsValid(const Uri& target, const CertificateChain& chain) = 0;
};

// Accepts a chain that leads to a trusted root, is currently valid, is meant for servers and matches the target's host.
class DefaultCertificateVerifier : public CertificateVerifier {
 public:
  DefaultCertificateVerifier();                                  // uses the system's trust store
  explicit DefaultCertificateVerifier(const std::string& file);  // trusts the certificates in this PEM file

  bool IsValid(const Uri& target, const CertificateChain& chain) override;

 private:
  class TrustList;
  std::shared_ptr<const TrustList> _trusted;
};

struct ClientCredentials {
  std::string CertificatesPem;  // the client's own first
  std::string KeyPem;
};

class ClientCredentialsProvider {
 public:
  virtual ~ClientCredentialsProvider() = default;

  // Called if the server requests a certificate, with the authorities it trusts, if it named any. If this returns
  // nothing, the handshake continues without a certificate.
  virtual std::optional<ClientCredentials> GetClientCredentials(const std::vector<std::string>& authorities) = 0;
};

// An encrypted stream on top of another. One thread may read while another writes.
class HttpTlsClient : public Stream {
 public:
  using Verify = std::function<bool(const CertificateChain&)>;

  // Performs the handshake. Throws IoError, or whatever the verifier or the provider threw.
  HttpTlsClient(std::shared_ptr<Stream> inner, const std::vector<std::string>& serverNames, Verify verify,
                std::shared_ptr<ClientCredentialsProvider> credentials);
  ~HttpTlsClient() override;

  bool CanRead() const override { return true; }
  bool CanWrite() const override { return true; }
  std::int64_t Read(ByteSpan target) override;
  std::int64_t Peek(ByteSpan target) override;
  void Write(ByteView data) override;
  void Dispose() override;  // sends a close notification; call on the writing thread

 private:
  class Session;
  std::unique_ptr<Session> _session;
};

}  // namespace net
