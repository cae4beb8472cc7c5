// For requests whose owner may be destroyed before the response arrives.
//
//   OwnedRequest _request;                       // a member
//   _request.Send(request, [this](HttpRequest& ended, const HttpResponsePtr& response) {
//     if (const auto why = DescribeFailure(ended, response); !why.empty()) Show(why);
//   });
#pragma once

#include "net/http/http_request.h"

namespace net {

// Holds one request at a time and aborts it when destroyed: the callback never runs after Drop. A streamed request
// stays under way while its fragments arrive.
class OwnedRequest {
 public:
  OwnedRequest() = default;
  OwnedRequest(const OwnedRequest&) = delete;
  ~OwnedRequest() { Drop(); }

  void Send(const HttpRequestPtr& request, HttpCallbackA onEnded);
  void Drop();
  bool IsUnderWay() const { return _request != nullptr; }
  const HttpRequestPtr& Get() const { return _request; }  // null unless it is under way

 private:
  HttpRequestPtr _request;
};

}  // namespace net
