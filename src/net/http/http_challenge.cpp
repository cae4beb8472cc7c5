/*
 * Decides whether to repeat a request with credentials after a server's challenge, which it first
 * records in the digest shared for that server.
 */
#include "net/http/authentication.h"

namespace net {

bool AcceptChallenge(const std::vector<std::string>* challenges, const Uri& server, const Credentials* credentials,
                     bool hasAuthorized) {
  const std::string challenge = challenges ? DigestStore::FindBest(*challenges) : "";
  if (challenge.empty()) return false;
  const auto digest = DigestStore::GetOrCreate(server);
  digest->ParseChallenge(challenge);
  // Once credentials were sent, only a stale digest justifies another attempt; otherwise a wrong
  // password would be sent again and again.
  return credentials && digest->IsUriProtected(server) && (!hasAuthorized || digest->IsStale());
}

}  // namespace net
