#include "net/http/owned_request.h"

#include <mutex>
#include <utility>

#include "engine/base/errors.h"
#include "net/http/http_library_manager.h"

namespace net {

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
  const std::lock_guard guard(HttpLibraryManager::Locker());  // held while callbacks run
  const HttpRequestPtr request = std::exchange(_request, nullptr);
  request->Callback.Clear();
  try {
    request->Abort();
  } catch (const engine::NotImplementedError&) {  // a file being read; its end is not reported
  }
}

}  // namespace net
