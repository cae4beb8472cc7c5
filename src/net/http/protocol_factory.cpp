#include "net/http/protocol_factory.h"

#include <array>
#include <mutex>

#include "engine/base/errors.h"
#include "net/http/response_reader.h"
#include "net/io/buffered_streams.h"
#include "net/io/uri.h"

namespace net {
namespace {

std::mutex lock;

ProtocolFactory::Creator& CreatorOf(SupportedProtocol protocol) {
  static auto* creators = new std::array<ProtocolFactory::Creator, 4>;  // never destroyed: worker threads outlive main
  return creators->at(static_cast<std::size_t>(protocol));
}

const std::string& SchemeOf(const Uri& uri) {
  if (uri.IsEmpty()) throw engine::ArgumentError("the request has no address");
  return uri.Scheme();
}

}  // namespace

void ProtocolFactory::SetCreator(SupportedProtocol protocol, Creator creator) {
  const std::lock_guard guard(lock);
  CreatorOf(protocol) = std::move(creator);
}

bool ProtocolFactory::IsSecureScheme(const Uri& uri) { return SchemeOf(uri) == "https" || SchemeOf(uri) == "wss"; }

SupportedProtocol ProtocolFactory::GetProtocolFromUri(const Uri& uri) {
  const bool isSocket = SchemeOf(uri) == "ws" || SchemeOf(uri) == "wss";
  return isSocket ? SupportedProtocol::WebSocket : SupportedProtocol::Http;
}

ResponseReaderPtr ProtocolFactory::CreateResponse(SupportedProtocol protocol, const HttpRequestPtr& request,
                                                  std::shared_ptr<Stream> stream, bool isStreamed, bool isFromCache) {
  if (protocol == SupportedProtocol::Http || protocol == SupportedProtocol::Unknown) {
    return std::make_shared<ResponseReader>(request, std::make_shared<BufferedReadStream>(std::move(stream)),
                                            isStreamed, isFromCache);
  }
  Creator creator;
  {
    const std::lock_guard guard(lock);
    creator = CreatorOf(protocol);
  }
  if (!creator) throw engine::NotSupportedError("no response class is registered for this protocol");
  return creator(request, std::move(stream), isStreamed, isFromCache);
}

}  // namespace net
