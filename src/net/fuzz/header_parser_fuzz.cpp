/*
 * Runs the header parsers on arbitrary text and checks that each parsed item can be found by its
 * key, that options do not nest, and that challenge keys are already normalized. The date and key
 * lookups merely have to return.
 */
#include "engine/base/errors.h"
#include "net/fuzz/fuzz.h"
#include "net/io/header_parser.h"
#include "net/io/http_extensions.h"
#include "net/io/settings.h"

using namespace net;

void Fuzz(std::string_view input) {
  HttpSettings::SetLogger(nullptr);
  const HeaderParser items(input);
  Check(items.Values.size() <= input.size());
  for (const auto& item : items.Values) {
    Check(items.TryGet(item.Key) != nullptr);
    for (const auto& option : item.Options) Check(option.Options.empty() && item.TryGetOption(option.Key));
  }
  try {
    for (const auto& item : AuthenticateHeaderParser(input).Values) {
      Check(HttpExtensions::Normalize(item.Key) == item.Key);
    }
  } catch (const engine::OutOfRangeError&) {
  }
  HttpExtensions::ToDateTime(input, {});
  HttpExtensions::GetKeyValue(input, "max-age");
}
