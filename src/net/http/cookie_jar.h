// The client library's cookies: filled by responses, read by requests, and saved to a file in the root cache folder if
// persistent. Thread-safe.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "net/http/cookie.h"

namespace net {

class CookieJar {
 public:
  using Cookies = std::vector<std::shared_ptr<Cookie>>;

  static bool CanPersist();  // permanently false once the file system has failed

  static void Load();      // only once; keeps cookies that were set earlier
  static void Save();      // does nothing until the file has been loaded
  static void SaveSoon();  // on a worker thread, so that responses do not wait for the disk

  // Stores the cookies from the Set-Cookie headers of a response from `uri`, and returns those that were accepted.
  static Cookies SetFromResponse(const std::vector<std::string>& headers, const Uri& uri);

  static void Set(std::shared_ptr<Cookie> cookie, const Uri& uri = {});  // the domain defaults to the host of `uri`
  static Cookies Get(const Uri& uri);  // those to send to `uri`, including secure ones
  static Cookies GetAll();
  static void Clear();  // also on disk

  static void Reset();  // for tests: as at program start
};

}  // namespace net
