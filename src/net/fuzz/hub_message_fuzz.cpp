/*
 * Parses the input as a hub message with both JSON encoders, then as negotiation data, whose
 * timeouts must not be negative. Only engine errors are tolerated there, as the sign of invalid
 * input.
 */
#include "engine/base/errors.h"
#include "net/fuzz/fuzz.h"
#include "net/hub/negotiation_data.h"
#include "net/hub/server_message.h"
#include "net/io/library_logger.h"
#include "net/io/settings.h"

using namespace net;

void Fuzz(std::string_view input) {
  HttpSettings::GetLogger()->SetLevel(LogLevel::None);
  ParseMessage(DefaultJsonEncoder(), input);
  ParseMessage(MapperJsonEncoder(), input);
  try {
    const NegotiationData data = NegotiationData::Parse(input);
    Check(data.DisconnectTimeout >= engine::TimeSpan() && data.KeepAliveTimeout >= engine::TimeSpan());
  } catch (const engine::Error&) {  // invalid input
  }
}
