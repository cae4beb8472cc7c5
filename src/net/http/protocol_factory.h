// Chooses the protocol for a URI and creates the response object that reads it. Other protocols register their own:
//
//   ProtocolFactory::SetCreator(SupportedProtocol::WebSocket, [](auto&&... all) {
//     return std::make_shared<WebSocketResponse>(all...);
//   });
#pragma once

#include "net/http/types.h"

namespace net {

class ProtocolFactory {
 public:
  using Creator = std::function<ResponseReaderPtr(const HttpRequestPtr& request, std::shared_ptr<Stream> stream,
                                                  bool isStreamed, bool isFromCache)>;

  static void SetCreator(SupportedProtocol protocol, Creator creator);

  static bool IsSecureScheme(const Uri& uri);
  static SupportedProtocol GetProtocolFromUri(const Uri& uri);
  static ResponseReaderPtr CreateResponse(SupportedProtocol protocol, const HttpRequestPtr& request,
                                          std::shared_ptr<Stream> stream, bool isStreamed, bool isFromCache);
};

}  // namespace net
