// Certificates made when a test runs, so that none lies in the source and none expires.
#pragma once

#include <string>
#include <vector>

namespace net {

struct TestIdentity {
  std::string CertificatePem;
  std::string KeyPem;
  std::string ClientAuthorityPem = {};  // a server with this asks its clients for certificates from there
  std::string LateVersion = {};         // "TLS1.2": it speaks that alone, and asks only in AskForCertificate
};

// Signs the certificates of others with its own.
class TestAuthority {
 public:
  TestAuthority();

  const std::string& CertificatePem() const { return _own.CertificatePem; }
  TestIdentity Issue(const std::vector<std::string>& names, int validForDays = 30) const;  // below 0: expired

 private:
  TestIdentity _own;
};

// A file that is gone at the end of the test.
class TestFile {
 public:
  explicit TestFile(const std::string& content);
  ~TestFile();
  TestFile(const TestFile&) = delete;
  const std::string& Path() const { return _path; }

 private:
  std::string _path;
};

}  // namespace net
