// Serves requests for file: URIs as if the file came from a server.
#pragma once

#include "net/http/http_connection_base.h"

namespace net {

class FileConnection : public HttpConnectionBase {
 public:
  using HttpConnectionBase::HttpConnectionBase;

  void Abort(ConnectionState newState) override;  // the request still ends, but this throws NotImplementedError

 protected:
  Outcome WorkerMain(const HttpRequestPtr& request) override;
};

}  // namespace net
