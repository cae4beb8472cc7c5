// Requests of somebody who may go before the answer comes.
//
//   OwnedRequest _request;                       // a member
//   _request.Send(request, [this](HttpRequest& ended, const HttpResponsePtr& response) {
//     if (const auto why = DescribeFailure(ended, response); !why.empty()) Show(why);
//   });
#pragma once

#include "net/http/http_request.h"

namespace net {

// One request at a time that ends with its owner: once it was dropped, its callback never runs. A streamed one stays
// under way while its pieces come.
class OwnedRequest {
 public:
  OwnedRequest() = default;
  OwnedRequest(const OwnedRequest&) = delete;
  ~OwnedRequest() { Drop(); }

  void Send(const HttpRequestPtr& request, HttpCallbackA onEnded);
  void Drop();
  bool IsUnderWay() const { return _request != nullptr; }
  const HttpRequestPtr& Get() const { return _request; }  // while it is under way

 private:
  HttpRequestPtr _request;
};

}  // namespace net
