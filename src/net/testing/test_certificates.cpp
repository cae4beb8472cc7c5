/*
 * Makes keys and certificates for tests with GnuTLS. TestAuthority signs its own certificate and
 * keeps it with its key as PEM text; Issue parses both again to sign a certificate for a new key.
 * Key and Certificate own the library's handles and free them when they go out of scope, and Check
 * turns an error code into an exception. TestFile puts a text on disk for as long as the object
 * lives.
 */
#include "net/testing/test_certificates.h"

#include <gnutls/crypto.h>
#include <gnutls/gnutls.h>
#include <gnutls/x509.h>
#include <unistd.h>

#include <cstdlib>
#include <ctime>
#include <stdexcept>

namespace net {
namespace {

void Check(int result) {
  // GnuTLS reports errors as negative numbers; zero and above mean success.
  if (result < 0) throw std::runtime_error(std::string("a test certificate: ") + gnutls_strerror(result));
}

struct Key {
  Key() {
    Check(gnutls_x509_privkey_init(&key));
    // The macro passes a curve in the parameter that otherwise takes a number of bits.
    Check(gnutls_x509_privkey_generate(key, GNUTLS_PK_ECDSA, GNUTLS_CURVE_TO_BITS(GNUTLS_ECC_CURVE_SECP256R1), 0));
  }
  explicit Key(const std::string& pem) {
    // Borrows the bytes of the string without a copy. The cast is needed because the struct has no
    // const pointer; the import only reads.
    const gnutls_datum_t text = {reinterpret_cast<unsigned char*>(const_cast<char*>(pem.data())), unsigned(pem.size())};
    Check(gnutls_x509_privkey_init(&key));
    Check(gnutls_x509_privkey_import(key, &text, GNUTLS_X509_FMT_PEM));
  }
  ~Key() { gnutls_x509_privkey_deinit(key); }
  std::string ToPem() const {
    gnutls_datum_t text;
    Check(gnutls_x509_privkey_export2(key, GNUTLS_X509_FMT_PEM, &text));
    const std::string pem(reinterpret_cast<char*>(text.data), text.size);
    // The export allocates the buffer, so it must be freed here once the string has its copy.
    gnutls_free(text.data);
    return pem;
  }
  gnutls_x509_privkey_t key;
};

struct Certificate {
  Certificate() { Check(gnutls_x509_crt_init(&certificate)); }
  // As the first constructor has completed by then, the destructor frees the handle even if the
  // import throws.
  explicit Certificate(const std::string& pem) : Certificate() {
    const gnutls_datum_t text = {reinterpret_cast<unsigned char*>(const_cast<char*>(pem.data())), unsigned(pem.size())};
    Check(gnutls_x509_crt_import(certificate, &text, GNUTLS_X509_FMT_PEM));
  }
  ~Certificate() { gnutls_x509_crt_deinit(certificate); }

  void Describe(const std::string& name, const Key& key, std::time_t from, std::time_t to) {
    unsigned char serial[12];
    gnutls_rnd(GNUTLS_RND_NONCE, serial, sizeof serial);
    // Clears the top bit, as a serial number must be positive: 0xC5 becomes 0x45.
    serial[0] &= 0x7f;
    // Extensions such as alternative names and key purposes need version 3.
    Check(gnutls_x509_crt_set_version(certificate, 3));
    Check(gnutls_x509_crt_set_serial(certificate, serial, sizeof serial));
    Check(gnutls_x509_crt_set_activation_time(certificate, from));
    Check(gnutls_x509_crt_set_expiration_time(certificate, to));
    Check(
        gnutls_x509_crt_set_dn_by_oid(certificate, GNUTLS_OID_X520_COMMON_NAME, 0, name.data(), unsigned(name.size())));
    Check(gnutls_x509_crt_set_key(certificate, key.key));
  }
  std::string ToPem() const {
    gnutls_datum_t text;
    Check(gnutls_x509_crt_export2(certificate, GNUTLS_X509_FMT_PEM, &text));
    const std::string pem(reinterpret_cast<char*>(text.data), text.size);
    gnutls_free(text.data);
    return pem;
  }
  gnutls_x509_crt_t certificate;
};

constexpr std::time_t Day = 86400;

}  // namespace

TestAuthority::TestAuthority() {
  const Key key;
  Certificate own;
  const std::time_t now = std::time(nullptr);
  own.Describe("Test Authority", key, now - 400 * Day, now + 400 * Day);
  // Marks the certificate as an authority; -1 sets no limit on the length of the chain below it.
  Check(gnutls_x509_crt_set_basic_constraints(own.certificate, 1, -1));
  Check(gnutls_x509_crt_set_key_usage(own.certificate, GNUTLS_KEY_KEY_CERT_SIGN));
  // Issuer and subject are the same. Signing comes last, as the signature covers the fields set
  // before it.
  Check(gnutls_x509_crt_sign2(own.certificate, own.certificate, key.key, GNUTLS_DIG_SHA256, 0));
  _own = {own.ToPem(), key.ToPem()};
}

TestIdentity TestAuthority::Issue(const std::vector<std::string>& names, int validForDays) const {
  const Key key;
  Certificate certificate;
  // With 30 days the certificate is valid from 30 days ago until 30 days ahead; with -1, from 61
  // days ago until yesterday.
  const std::time_t end = std::time(nullptr) + validForDays * Day;
  // The names must not be empty: the first also becomes the common name.
  certificate.Describe(names.front(), key, end - 60 * Day, end);
  for (const std::string& name : names) {
    // Appending keeps the earlier names; setting would leave only the last.
    Check(gnutls_x509_crt_set_subject_alt_name(certificate.certificate, GNUTLS_SAN_DNSNAME, name.data(),
                                               unsigned(name.size()), GNUTLS_FSAN_APPEND));
  }
  // With both purposes an identity can serve either end of a connection.
  Check(gnutls_x509_crt_set_key_purpose_oid(certificate.certificate, GNUTLS_KP_TLS_WWW_SERVER, 0));
  Check(gnutls_x509_crt_set_key_purpose_oid(certificate.certificate, GNUTLS_KP_TLS_WWW_CLIENT, 0));
  Check(gnutls_x509_crt_sign2(certificate.certificate, Certificate(_own.CertificatePem).certificate,
                              Key(_own.KeyPem).key, GNUTLS_DIG_SHA256, 0));
  return {certificate.ToPem(), key.ToPem()};
}

TestFile::TestFile(const std::string& content) : _path("/tmp/cellarlight-test-XXXXXX") {
  // mkstemp replaces the X characters in place, so _path then holds the real name.
  const int descriptor = mkstemp(_path.data());
  if (descriptor < 0 || write(descriptor, content.data(), content.size()) != ssize_t(content.size())) {
    throw std::runtime_error(_path + ": cannot be written");
  }
  close(descriptor);
}

TestFile::~TestFile() { unlink(_path.c_str()); }

}  // namespace net
