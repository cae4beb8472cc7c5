#include "net/http/owned_request.h"

#include <fmt/format.h>

#include <mutex>
#include <utility>

#include "engine/base/errors.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"

namespace net {

std::string DescribeFailure(const HttpRequest& request, const HttpResponsePtr& response) {
  switch (request.State()) {
    case RequestState::Finished:
      if (response->IsSuccess()) return "";
      return fmt::format("{} {}: {}", response->StatusCode, response->Message, response->GetDataAsText());
    case RequestState::Error:
      return request.Exception ? engine::Describe(request.Exception) : "for no known reason";
    case RequestState::ConnectionTimedOut:
      return "the server cannot be reached in time";
    case RequestState::TimedOut:
      return "the server does not answer in time";
    default:
      return "the request was aborted";
  }
}

void OwnedRequest::Send(const HttpRequestPtr& request, HttpCallbackA onEnded) {
  Drop();
  _request = request;
  request->Callback = [this, onEnded = std::move(onEnded)](HttpRequest& ended, const HttpResponsePtr& response) {
    if (ended.State() != RequestState::Processing) _request = nullptr;
    onEnded(ended, response);
  };
  request->Send();
}

void OwnedRequest::Drop() {
  if (!_request) return;
  const std::lock_guard guard(HttpLibraryManager::Locker());  // callbacks run under it
  const HttpRequestPtr request = std::exchange(_request, nullptr);
  request->Callback = nullptr;
  try {
    request->Abort();
  } catch (const engine::NotImplementedError&) {  // a file that is being read; nobody hears of its end
  }
}

}  // namespace net
