// What the samples and their server call the hubs and their methods.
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

// Methods of the rooms: the first is the server's, the others are called by it.
inline constexpr const char *Knock = "Knock", *Entered = "entered", *Left = "left", *Said = "said", *Moved = "moved";

// Over both kinds of hubs: the server's method of the newer ones, and ours of the older ones.
inline constexpr const char* Send = "Send";

}  // namespace net::HubNames
