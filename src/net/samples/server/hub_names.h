// Hub and method names shared by the samples and their server.
#pragma once

#include <array>
#include <utility>

namespace net::HubNames {

inline constexpr std::array<std::pair<const char*, const char*>, 7> Rooms = {{{"hall", "The hall"},
                                                                              {"kitchen", "The kitchen"},
                                                                              {"store", "The store"},
                                                                              {"workshop", "The workshop"},
                                                                              {"tower", "The tower"},
                                                                              {"stable", "The stable"},
                                                                              {"cellar", "The cellar"}}};

// Methods of the rooms: the server implements the first and calls the others.
inline constexpr const char *Knock = "Knock", *Entered = "entered", *Left = "left", *Said = "said", *Moved = "moved";

// Used by both kinds of hubs: clients call it on the newer ones, and the older ones call it on their clients.
inline constexpr const char* Send = "Send";

}  // namespace net::HubNames
