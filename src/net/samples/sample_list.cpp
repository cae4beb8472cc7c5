/*
 * Describes all samples in the order in which SampleSelector shows them, with headings between the
 * groups. Sample turns a screen class into an entry whose function adds that screen to an object,
 * so no screen exists until its entry is started. Heading makes an entry that has only a name.
 */
#include "net/samples/sample_list.h"

#include "net/samples/asset_bundle_sample.h"
#include "net/samples/cache_maintenance_sample.h"
#include "net/samples/chat_sample.h"
#include "net/samples/connection_api_sample.h"
#include "net/samples/demo_hub_sample.h"
#include "net/samples/hub_client_sample.h"
#include "net/samples/hub_client_test_sample.h"
#include "net/samples/hub_connection_log_sample.h"
#include "net/samples/large_file_download_sample.h"
#include "net/samples/multi_hub_sample.h"
#include "net/samples/remote_play_sample.h"
#include "net/samples/single_hub_sample.h"
#include "net/samples/texture_download_sample.h"
#include "net/samples/web_socket_sample.h"

namespace net {
namespace {

// Type stays null, so CreateInstance must not be called on a heading; the selector draws no button
// for it.
SampleInfo Heading(std::string name) { return {.DisplayName = std::move(name), .IsLabel = true}; }

// T must be a component that Add can create without arguments.
template <class T>
SampleInfo Sample(std::string name, std::string description) {
  // The lambda captures nothing, as only then does it convert to the plain function pointer in
  // SampleInfo. The values follow the order of its fields, Type, DisplayName and Description; the
  // rest keep their defaults.
  return {[](engine::GameObject& object) { object.Add<T>(); }, std::move(name), std::move(description)};
}

}  // namespace

// The order matters: the selector picks element 1 at the start, which is "Pictures" because the
// first heading is element 0. Each call builds a new list with no running instances. The elements
// are copied out of the initializer list, so SampleInfo must stay copyable.
std::vector<SampleInfo> ListSamples() {
  return {
      Heading("Requests"),
      Sample<TextureDownloadSample>("Pictures",
                                    "Downloads nine pictures. The slider sets how many at a time; the "
                                    "second time they come from the cache."),
      Sample<AssetBundleSample>("A bundle of pictures",
                                "Downloads a file with several pictures and shows one of them."),
      Sample<LargeFileDownloadSample>("A large file",
                                      "Downloads a file piece by piece. Abort it, or close the program: "
                                      "the download continues from there."),
      Heading("Web sockets"),
      Sample<WebSocketSample>("Echo", "Opens a web socket to a server that sends back whatever it gets."),
      Heading("Event sockets"),
      Sample<ChatSample>("Chat", "Join the others in the lamp room."),
      Sample<RemotePlaySample>("A game for all",
                               "The game runs on the server. Everybody who watches can press its "
                               "buttons."),
      Heading("Hubs"),
      Sample<HubClientSample>("Connect to a hub", "Connects, sends a text and waits for the answer."),
      Sample<HubClientTokenSample>("With a token", "Fetches a token first, because the hub requires one."),
      Sample<HubClientRedirectSample>("With a redirect", "The hub has moved, and gives its new address."),
      Sample<HubClientTestSample>("All kinds of calls",
                                  "Calls with and without results, calls that fail, and streams, "
                                  "one of them cancelled."),
      Heading("Hubs of the older protocol"),
      Sample<SingleHubSample>("One hub", "Connects to a hub and knocks at its door."),
      Sample<DemoHubSample>("All kinds of methods", "Calls every kind of method that a hub can have, and is called."),
      Sample<MultiHubSample>("Seven hubs", "Seven hubs share one connection. You may log in."),
      Sample<ConnectionApiSample>("Messages", "Sends messages to yourself, to others and to groups, without a hub."),
      Sample<HubConnectionLogSample>("News", "Listens, and logs whatever the connection reports."),
      Heading("Cache"),
      Sample<CacheMaintenanceSample>("Tidy up", "Deletes cached pages that are too old, or too many."),
  };
}

}  // namespace net
