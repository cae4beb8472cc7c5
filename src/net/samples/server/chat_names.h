// Event names shared by the event-socket samples and their server. An event that both sides send has a single name.
#pragma once

namespace net::ChatNames {

inline constexpr const char *AddUser = "add user", *Welcome = "welcome", *Message = "message", *Joined = "joined",
                            *Left = "left", *Typing = "typing", *StopTyping = "stop typing";
inline constexpr const char *CountKey = "count", *UserKey = "user", *TextKey = "text";

}  // namespace net::ChatNames

namespace net::PlayNames {

inline constexpr const char *Join = "join", *Joined = "joined", *Viewers = "viewers", *Move = "move", *Chat = "chat",
                            *Reload = "reload", *Frame = "frame";

}  // namespace net::PlayNames
