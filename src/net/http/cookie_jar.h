// All cookies of the client library: responses fill it, requests ask it, and a file below the root cache folder keeps
// the persistent ones. Any thread may call.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "net/http/cookie.h"

namespace net {

class CookieJar {
 public:
  using Cookies = std::vector<std::shared_ptr<Cookie>>;

  static bool CanPersist();  // false for good once the file system has failed

  static void Load();      // once; cookies that came before stay
  static void Save();      // nothing before the file was loaded
  static void SaveSoon();  // on a worker thread: no answer waits for the disk

  // Takes in the Set-Cookie headers of a response from `uri` and gives the cookies that were accepted.
  static Cookies SetFromResponse(const std::vector<std::string>& headers, const Uri& uri);

  static void Set(std::shared_ptr<Cookie> cookie, const Uri& uri = {});  // whose host is the domain if there is none
  static Cookies Get(const Uri& uri);                                    // those to send there, secure ones included
  static Cookies GetAll();
  static void Clear();  // also on disk

  static void Reset();  // for tests: as at the start of the program
};

}  // namespace net
