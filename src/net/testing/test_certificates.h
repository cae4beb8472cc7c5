// Certificates generated when a test runs, so that none is stored in the source and none expires.
#pragma once

#include <string>
#include <vector>

namespace net {

struct TestIdentity {
  std::string CertificatePem;
  std::string KeyPem;
  std::string ClientAuthorityPem = {};  // a server with this requests client certificates issued by it
  std::string LateVersion = {};         // "TLS1.2": uses only that, and requests certificates only in AskForCertificate
};

// Issues certificates, signed with its own.
class TestAuthority {
 public:
  TestAuthority();

  const std::string& CertificatePem() const { return _own.CertificatePem; }
  TestIdentity Issue(const std::vector<std::string>& names, int validForDays = 30) const;  // below 0: expired

 private:
  TestIdentity _own;
};

// A temporary file, deleted at the end of the test.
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
