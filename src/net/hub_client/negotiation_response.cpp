/*
 * Reads the server's JSON reply to the negotiation and answers which transports it allows. Parse
 * needs the client's own address, because the reply may redirect to a bare path. Missing texts
 * become empty, while a missing list of transports stays absent, which Supports treats differently
 * from an empty one.
 */
#include "net/hub_client/negotiation_response.h"

#include <fmt/format.h>

#include <algorithm>

#include "net/http/http_json.h"

namespace net {
namespace {

std::string TextAt(const ValueMap& map, std::string_view key) {
  const Value* value = map.Find(key);
  return value ? value->ToText() : "";
}

// Null for a missing key and for a value that is not a list. The result points into the map, so
// the map must outlive it.
const ValueList* ListAt(const ValueMap& map, std::string_view key) {
  const Value* value = map.Find(key);
  return value ? value->If<ValueList>() : nullptr;
}

// A path without a host refers to the client's server.
Uri ParseTarget(const std::string& text, const Uri& client) {
  const std::optional<Uri> absolute = Uri::TryParse(text);
  const auto target = absolute ? absolute : client.TryResolve(text.starts_with('/') ? text : "/" + text);
  if (!target || target->IsFile())
    throw engine::FormatError(fmt::format("\"{}\" is not the address of a server", text));
  // A path without its own query inherits the client's: with "?room=1", "/b" becomes "/b?room=1",
  // but "/b?x=2" stays as it is.
  return absolute || !target->Query().empty() ? *target : target->WithQuery(client.Query());
}

}  // namespace

NegotiationResponse NegotiationResponse::Parse(std::string_view text, const Uri& client) {
  const Value decoded = HttpJson::Decode(text);
  const ValueMap* map = decoded.If<ValueMap>();
  if (!map) throw engine::FormatError("the server's response to the negotiation is not a JSON object");
  NegotiationResponse response{.ConnectionId = TextAt(*map, "connectionId"),
                               .AccessToken = TextAt(*map, "accessToken")};
  if (const ValueList* transports = ListAt(*map, "availableTransports")) {
    // Makes the list present even if it has no entries; Supports then refuses every transport.
    response.SupportedTransports.emplace();
    for (const Value& entry : *transports) {
      const ValueMap& transport = entry.As<ValueMap>();
      // The reference holds until the next emplace_back, so it must not be kept beyond this round.
      SupportedTransport& added = response.SupportedTransports->emplace_back(TextAt(transport, "transport"));
      if (const ValueList* formats = ListAt(transport, "transferFormats")) {
        for (const Value& format : *formats) added.TransferFormats.push_back(format.ToText());
      }
    }
  }
  if (const std::string url = TextAt(*map, "url"); !url.empty()) response.Url = ParseTarget(url, client);
  return response;
}

bool NegotiationResponse::Supports(std::string_view transport) const {
  // Without a list, the server has ruled nothing out.
  return !SupportedTransports ||
         std::ranges::find(*SupportedTransports, transport, &SupportedTransport::Name) != SupportedTransports->end();
}

Uri AddParameter(const Uri& address, std::string_view name, std::string_view value) {
  const std::string& query = address.Query();
  // A query that is not empty already starts with "?", so "?a=1" continues with "&". Just the
  // value is escaped; the name is inserted as given.
  return address.WithQuery(
      fmt::format("{}{}{}={}", query, query.empty() ? "?" : "&", name, Uri::EscapeDataString(value)));
}

}  // namespace net
