/*
 * Reads an HTTP/1.x response from a stream: the status line, the headers and then a body whose end
 * is found from the chunks, a length, a range or the end of the stream. Receive drives this and
 * returns false if no usable status line came, unless DisableRetry turns that into an exception.
 * Body data goes through ResponseBody. When streaming, fragments wait in a bounded queue, guarded
 * by _queueLock, until GetStreamedFragments takes them, so a slow consumer holds up the reading
 * thread.
 */
#include "net/http/response_reader.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "engine/base/errors.h"
#include "engine/base/text.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/response_body.h"
#include "net/io/buffered_streams.h"
#include "net/io/http_extensions.h"
#include "net/io/sync.h"

namespace net {
namespace {

// Limits a single token as well as the names and values of a header block together, so an endless
// head cannot use up the memory.
constexpr std::size_t MaxHead = 1 << 20;
constexpr int MaxHeaders = 5000;  // each is compared with all previous ones

// An empty text alone is ambiguous: end tells an empty line from the end of the stream.
struct Token {
  std::string text;
  int end = -1;  // the character that ended it, or -1 for the end of the stream
};

// Reads up to either character, skipping leading blanks. Control characters are replaced by spaces.
Token ReadToken(Stream& stream, char first, char second) {
  Token token;
  while ((token.end = stream.ReadByte()) >= 0 && token.end != first && token.end != second) {
    const char c = static_cast<char>(token.end);
    if (token.text.empty() && HttpExtensions::IsWhiteSpace(c)) continue;
    if (token.text.size() == MaxHead) throw engine::FormatError("the response has a line that is too long");
    // The \r before a line end becomes a space here and is trimmed below, so "OK\r" yields "OK".
    token.text += HttpExtensions::IsControl(c) ? ' ' : c;
  }
  token.text.resize(HttpExtensions::Trim(token.text).size());
  return token;
}

// The whole text must be a number that fits: "200x", an empty text and an overflow give nullopt. A
// minus sign is accepted for signed types, so callers have to check the range.
template <class T>
std::optional<T> ToNumber(std::string_view text, int base = 10) {
  T number;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return number;
}

void VerboseLog(const HttpRequest& request, std::string_view message) {
  const auto logger = HttpLibraryManager::GetLogger();
  if (logger->IsVerbose()) logger->Verbose("HttpResponse", fmt::format("{}: {}", request.GetUri().Loggable(), message));
}

}  // namespace

// The queue limit is at least 1. A negative setting would become a huge unsigned number and leave
// the queue unbounded.
ResponseReader::ResponseReader(const HttpRequestPtr& request, std::shared_ptr<Stream> stream, bool isStreamed,
                               bool isFromCache)
    : HttpResponse(isStreamed, isFromCache),
      _request(request),
      _stream(std::move(stream)),
      _maxFragments(static_cast<std::size_t>(std::max(1, request->MaxFragmentQueueLength))) {}

ResponseReader::~ResponseReader() = default;

// A forcedLength other than -1 gives the size of the body, whatever the headers say. Errors in the
// headers or the body are thrown rather than reported as false, since a response has begun by
// then.
bool ResponseReader::Receive(std::int64_t forcedLength, bool readPayload) {
  const HttpRequestPtr request = Request();
  const auto stream = _stream;
  request->Downloaded = 0;
  do {
    try {
      if (!ReadStatusLine(*stream)) return false;
    } catch (const engine::IoError&) {
      if (request->DisableRetry) throw;
      // Kept for the caller, who otherwise learns only that there was no response.
      ReceiveError = std::current_exception();
      HttpLibraryManager::GetLogger()->Warning(
          "HttpResponse",
          fmt::format("{}: no response: {}", request->GetUri().Loggable(), engine::Describe(std::current_exception())));
      return false;
    }
    // Assigned, not added, so the headers of an interim response do not mix with those of the
    // final one. 101 ends the loop because no other response follows it.
    Headers = ReadHeaderLines(*stream);
  } while (StatusCode >= 100 && StatusCode < 200 && StatusCode != 101);  // interim responses; the final one follows

  VerboseLog(*request, fmt::format("{} {}", StatusCode, Message));
  IsUpgraded = StatusCode == 101 && (HasHeaderWithValue("connection", "upgrade") || HasHeader("upgrade"));
  if (readPayload) ReadPayload(forcedLength);
  return true;
}

// "HTTP/1.1 200 OK"; the reason may be missing. Some servers send empty lines first.
bool ResponseReader::ReadStatusLine(Stream& stream) {
  const HttpRequestPtr request = Request();
  Token version;
  do {
    version = ReadToken(stream, ' ', '\n');
  } while (version.text.empty() && version.end >= 0);
  if (version.text.empty()) {
    std::uint8_t next;
    stream.Read({&next, 1});  // throws if the stream failed rather than ended
    if (request->DisableRetry) throw engine::IoError("the server closed the connection without a response");
    return false;
  }
  if (version.end < 0) throw HttpErrors::ServerClosedStream();

  // For "HTTP/1.1" the slash is at 4 and the point at 6, so the major version is the one character
  // from 5 and the minor is the rest from 7. "HTTP/2" has no point and is rejected.
  const std::string_view text = version.text;
  const auto slash = text.find('/');
  const auto point = text.find('.', slash == text.npos ? 0 : slash);
  const auto major = slash == text.npos || point == text.npos
                         ? std::nullopt
                         : ToNumber<int>(text.substr(slash + 1, point - slash - 1));
  const auto minor = major ? ToNumber<int>(text.substr(point + 1)) : std::nullopt;
  if (!minor)
    throw engine::FormatError(fmt::format("the response begins with \"{}\", not with HTTP/1.1", text.substr(0, 40)));
  VersionMajor = *major;
  VersionMinor = *minor;

  // If the line ended after the version, the empty status fails the conversion below like any
  // other text that is not a number.
  const Token status = version.end == ' ' ? ReadToken(stream, ' ', '\n') : Token{"", '\n'};
  if (status.end < 0) throw HttpErrors::ServerClosedStream();
  const auto code = ToNumber<int>(status.text);
  if (!code) {
    if (request->DisableRetry)
      throw engine::FormatError(fmt::format("\"{}\" is not a status", status.text.substr(0, 40)));
    return false;
  }
  StatusCode = *code;
  // "200\r\n" ends the status with the line, so reading on for a reason would swallow the first
  // header.
  Message = status.end == ' ' ? ReadToken(stream, '\n', '\n').text : "";
  if (status.end != ' ') {
    HttpLibraryManager::GetLogger()->Warning("HttpResponse",
                                             request->GetUri().Loggable() + ": the status has no reason phrase");
  }
  return true;
}

HeaderTable ResponseReader::ReadHeaderLines(Stream& stream) {
  HeaderTable headers;
  std::size_t length = 0;
  int count = 0;
  while (true) {
    // A line without a colon ends at its line break and is skipped, while an empty one ends the
    // block.
    const Token name = ReadToken(stream, ':', '\n');
    if (name.end < 0) throw HttpErrors::ServerClosedStream();
    if (name.end == '\n' && name.text.empty()) return headers;
    if (name.end == '\n') continue;  // not a header

    // If the stream ends within the value, the next name finds the end and throws, so a head that
    // was cut off is not accepted.
    Token value = ReadToken(stream, '\n', '\n');
    length += name.text.size() + value.text.size();
    if (length > MaxHead || ++count > MaxHeaders) throw engine::FormatError("the response has too many headers");
    // Lookups such as "content-length" use lower case, so the names must be stored that way.
    headers.Add(HttpExtensions::ToLower(name.text), std::move(value.text));
  }
}

// Reads the trailer after the last chunk. When streaming, the caller may already be using Headers,
// so the lines are set aside until FinishStreaming.
void ResponseReader::ReadHeaders(Stream& stream) {
  for (const auto& [name, values] : ReadHeaderLines(stream)) {
    for (const std::string& value : values) (IsStreamed ? _trailer : Headers).Add(name, value);
  }
}

void ResponseReader::ReadChunkEnd(Stream& stream) {
  // Only the line break should be left after the data of a chunk. The end of the stream passes
  // here too, but the next ReadChunkLength reports it.
  const bool isEnd = ReadToken(stream, '\n', '\n').text.empty();
  if (!isEnd) throw engine::FormatError("a chunk is longer than announced");
}

// The length is hexadecimal and may have an extension: "1a;x=y" gives 26. A negative one is
// refused, and 0 marks the last chunk.
std::int64_t ResponseReader::ReadChunkLength(Stream& stream) {
  const Token line = ReadToken(stream, '\n', '\n');
  if (line.end < 0) throw HttpErrors::ServerClosedStream();
  const std::string_view digits = std::string_view(line.text).substr(0, line.text.find(';'));
  const auto length = ToNumber<std::int64_t>(digits, 16);
  if (!length || *length < 0)
    throw engine::FormatError(fmt::format("\"{}\" is not the length of a chunk", digits.substr(0, 40)));
  return *length;
}

void ResponseReader::ReadPayload(std::int64_t forcedLength) {
  const HttpRequestPtr request = Request();
  if (forcedLength != -1) {
    IsFromCache = true;
    return ReadRaw(*_stream, forcedLength);
  }
  // These responses have no body even if a Content-Length is present, as is usual for HEAD.
  // Waiting for one would block.
  const bool hasNoBody = (StatusCode >= 100 && StatusCode < 200) || StatusCode == 204 || StatusCode == 304;
  if (hasNoBody || request->MethodType == HttpMethod::Head) return;
  try {
    ReadBody(*request);
  } catch (const engine::IoError&) {
    // A server that rejects or redirects a request may hang up without reading all of it, which resets the connection
    // while its response is still in transit.
    if (StatusCode < 300) throw;
    // The error ends here, so Receive still returns true and the caller can act on the status and
    // headers.
    _isCutShort = true;
  }
}

// The order decides when headers disagree: chunks come before Content-Length, which comes before
// the range. If there is none of them, the body lasts until the server closes the connection.
void ResponseReader::ReadBody(HttpRequest& request) {
  const std::string* length = GetFirstHeaderValue("content-length");
  if (IsChunked()) {
    ResponseBody body(*this, request);
    const std::int64_t total = length ? HttpExtensions::ToInt64(*length, 0) : 0;
    request.DownloadLength = total;
    while (const std::int64_t chunk = ReadChunkLength(*_stream)) {
      // Without a usable total, the expected length grows with the chunks: 5 and then 3 bytes make
      // it 5 and then 8.
      if (total <= 0) request.DownloadLength += chunk;
      body.Read(*_stream, chunk);
      ReadChunkEnd(*_stream);
    }
    // Needed even without a trailer: the empty line that ends the body would otherwise stay in the
    // stream, ahead of the next response.
    ReadHeaders(*_stream);
    return body.Finish();
  }

  if (length) return ReadRaw(*_stream, HttpExtensions::ToLength(*length));
  const auto range = GetRange();
  if (range && (range->IsValid || range->ContentLength == -1)) {
    // Both positions are inclusive: bytes 100 to 199 are 199 - 100 + 1 = 100 bytes.
    return ReadRaw(*_stream, range->LastBytePos - range->FirstBytePos + 1);
  }

  ResponseBody body(*this, request);
  body.ReadToEnd(*_stream);
  body.Finish();
}

bool ResponseReader::IsChunked() const {
  const auto* const codings = GetHeaderValues("transfer-encoding");
  const std::string list = codings ? fmt::format("{}", fmt::join(*codings, ",")) : "identity";
  bool isChunked = false;
  // Goes on after finding "chunked", so that "chunked, gzip" is refused as well as "gzip,
  // chunked".
  for (const std::string_view part : engine::Split(list, ',')) {
    const std::string_view coding = HttpExtensions::Trim(part);
    if (HttpExtensions::EqualsIgnoreCase(coding, "chunked")) {
      isChunked = true;
    } else if (!HttpExtensions::EqualsIgnoreCase(coding, "identity")) {
      throw engine::FormatError(fmt::format("the body is encoded as \"{}\", which was not requested", list));
    }
  }
  return isChunked;
}

void ResponseReader::ReadRaw(Stream& stream, std::int64_t length) {
  const HttpRequestPtr request = Request();
  if (length < 0) throw engine::FormatError(fmt::format("a body cannot have {} bytes", length));
  // Checked before any of the body is read. INT32_MAX itself is already refused.
  if (!IsStreamed && length >= INT32_MAX) throw engine::NotSupportedError("a body of 2 GB or more must be streamed");
  request->DownloadLength = length;
  ResponseBody body(*this, *request);
  body.Read(stream, length);
  body.Finish();
}

// False for a stream that is not buffered, and also after Dispose, since the cast of a null
// pointer gives null.
bool ResponseReader::HasSpareBytes() const {
  const auto* buffered = dynamic_cast<const BufferedReadStream*>(_stream.get());
  return buffered && buffered->HasBufferedBytes();
}

void ResponseReader::AddHeader(std::string_view name, std::string value) {
  Headers.Add(HttpExtensions::ToLower(name), std::move(value));
}

// Blocks while the queue is full. With a limit of 10, the tenth fragment still goes in and the
// eleventh waits until GetStreamedFragments has emptied the queue.
void ResponseReader::AddStreamedFragment(PooledBuffer fragment) {
  const auto maySend = [this] { return !_hasFullQueue || _isStopped; };
  // A short wait without the lock, for a consumer that is about to make room. Its result does not
  // matter, because the condition is checked again under the lock.
  SpinUntil(maySend, std::chrono::microseconds(50));
  std::unique_lock guard(_queueLock);
  _queueChanged.wait(guard, maySend);
  // Reached when StopStreaming wakes a waiting reader, too. The exception ends the reading of the
  // body.
  if (_isStopped) throw engine::CancelledError("the rest of the body is not needed");
  _fragments.push_back(std::move(fragment));
  _hasFullQueue = _fragments.size() >= _maxFragments;
  guard.unlock();
  if (_hasFullQueue) HttpLibraryManager::WakeUp();
}

// Neither waits for room nor checks for a stop, so the queue may exceed its limit here.
void ResponseReader::AddLastFragment(PooledBuffer fragment) {
  const std::lock_guard guard(_queueLock);
  _fragments.push_back(std::move(fragment));
}

bool ResponseReader::HasFragments() {
  const std::lock_guard guard(_queueLock);
  return !_fragments.empty();
}

// Takes everything at once, so the full flag can simply be cleared. Waiting readers are notified
// after unlocking, so they do not wake up just to wait for the lock.
std::vector<PooledBuffer> ResponseReader::GetStreamedFragments() {
  std::unique_lock guard(_queueLock);
  auto fragments = std::exchange(_fragments, {});
  _hasFullQueue = false;
  guard.unlock();
  _queueChanged.notify_all();
  return fragments;
}

void ResponseReader::StopStreaming() {
  const std::lock_guard guard(_queueLock);
  // Set under the lock: otherwise a reader that has just checked the condition could miss the
  // notification and wait forever. Fragments already queued can still be fetched.
  _isStopped = true;
  _queueChanged.notify_all();
}

void ResponseReader::FinishStreaming() {
  // Emptying _trailer means that a second call adds nothing twice. The headers are complete before
  // IsStreamingFinished is set.
  for (const auto& [name, values] : std::exchange(_trailer, {})) {
    for (const std::string& value : values) Headers.Add(name, value);
  }
  IsStreamingFinished = true;
  Dispose();
}

// Gives up this object's share of the stream, which lives on while another owner holds it.
void ResponseReader::Dispose() { _stream.reset(); }

}  // namespace net
