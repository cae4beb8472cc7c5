// TLS for connections: who a server is, who we are, and the secured stream itself.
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

// Called on worker threads, for every new connection.
class CertificateVerifier {
 public:
  virtual ~CertificateVerifier() = default;
  virtual bool IsValid(const Uri& target, const CertificateChain& chain) = 0;
};

// Accepts a chain that leads to a trusted root, is inside its time, is meant for servers and names the target's host.
class DefaultCertificateVerifier : public CertificateVerifier {
 public:
  DefaultCertificateVerifier();                                  // trusts whom the system trusts
  explicit DefaultCertificateVerifier(const std::string& file);  // trusts the certificates in this PEM file

  bool IsValid(const Uri& target, const CertificateChain& chain) override;

 private:
  class TrustList;
  std::shared_ptr<const TrustList> _trusted;
};

struct ClientCredentials {
  std::string CertificatesPem;  // our own first
  std::string KeyPem;
};

class ClientCredentialsProvider {
 public:
  virtual ~ClientCredentialsProvider() = default;

  // For a server that asks who we are; it named the authorities that it trusts, perhaps none. No credentials: the
  // handshake goes on without.
  virtual std::optional<ClientCredentials> GetClientCredentials(const std::vector<std::string>& authorities) = 0;
};

// A secured stream over another. One thread may read while another writes.
class HttpTlsClient : public Stream {
 public:
  using Verify = std::function<bool(const CertificateChain&)>;

  // Shakes hands; throws an IoError, or what the verifier or the provider threw.
  HttpTlsClient(std::shared_ptr<Stream> inner, const std::vector<std::string>& serverNames, Verify verify,
                std::shared_ptr<ClientCredentialsProvider> credentials);
  ~HttpTlsClient() override;

  bool CanRead() const override { return true; }
  bool CanWrite() const override { return true; }
  std::int64_t Read(ByteSpan target) override;
  void Write(ByteView data) override;
  void Dispose() override;  // says goodbye; for the thread that writes

 private:
  class Session;
  std::unique_ptr<Session> _session;
};

}  // namespace net
