// Serves requests for file addresses: the file comes as if a server had sent it.
#pragma once

#include "net/http/http_connection_base.h"

namespace net {

class FileConnection : public HttpConnectionBase {
 public:
  using HttpConnectionBase::HttpConnectionBase;

  void Abort(ConnectionState newState) override;  // the request ends soon, yet this throws a NotImplementedError

 protected:
  Outcome WorkerMain(const HttpRequestPtr& request) override;
};

}  // namespace net
