/*
 * Parses the input as a cookie from a fixed site, and checks that an accepted cookie prints
 * without line breaks, has a rooted path, and keeps its identity, value and expiry time when
 * stored and read back.
 */
#include "net/fuzz/fuzz.h"
#include "net/http/cookie.h"
#include "net/io/pooled_memory_stream.h"

using namespace net;

void Fuzz(std::string_view input) {
  static const Uri site("https://www.a.test/docs/index.html");
  const auto cookie = Cookie::Parse(input, site);
  if (!cookie) return;
  cookie->IsUnexpired();
  Check(cookie->ToString().find_first_of("\r\n") == std::string::npos);
  Check(cookie->Path.starts_with('/'));

  PooledMemoryStream file;
  BinaryWriter writer(file);
  cookie->WriteTo(writer);
  file.Seek(0);
  BinaryReader reader(file);
  const auto stored = Cookie::ReadFrom(reader);
  Check(stored->HasIdentityOf(*cookie) && stored->Value == cookie->Value && stored->ExpiryTime == cookie->ExpiryTime);
}
