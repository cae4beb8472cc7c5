/*
 * Moves the bytes of a body from a stream to the response, in steps of at most 256 KB. Room
 * chooses where each read goes: straight to its destination or, for a compressed body, into a
 * buffer that Decode unpacks and Deliver passes on. Call Read or ReadToEnd, then Finish. If an
 * error prevents Finish, the destructor still hands over what has arrived, but the copy for the
 * cache is dropped.
 */
#include "net/http/response_body.h"

#include <algorithm>
#include <cstring>

#include "net/http/request_work.h"
#include "net/http/response_cache.h"
#include "net/http/response_reader.h"
#include "net/io/http_extensions.h"
#include "net/io/tcp_socket_client.h"

namespace net {
namespace {

constexpr std::int64_t MaxRead = 1 << 18;         // small enough to report progress
constexpr std::size_t FirstAllocation = 1 << 16;  // regardless of the length that the server announces
constexpr std::size_t MaxData = INT32_MAX - 1;    // longer bodies must be streamed

std::unique_ptr<Stream> MakeDecoder(const HttpResponse& response, Stream& input) {
  const std::string* coding = response.GetFirstHeaderValue("content-encoding");
  // The cache stores the body after decompression but keeps its content-encoding header, so a
  // stored body must not be decoded again.
  if (!coding || response.IsFromCache) return nullptr;
  if (HttpExtensions::EqualsIgnoreCase(*coding, "gzip") || HttpExtensions::EqualsIgnoreCase(*coding, "x-gzip")) {
    return std::make_unique<GzipCodecStream>(input, CodecDirection::Decompress, CodecOptions{.leaveOpen = true});
  }
  if (HttpExtensions::EqualsIgnoreCase(*coding, "deflate")) {
    // Most servers wrap the data, as the standard requires, but some send it raw.
    return std::make_unique<DeflateCodecStream>(input, CodecDirection::Decompress,
                                                CodecOptions{.leaveOpen = true, .acceptWrapper = true});
  }
  return nullptr;
}

}  // namespace

ResponseBody::ResponseBody(ResponseReader& response, HttpRequest& request)
    : _response(response),
      _request(request),
      _isStreamed(response.IsStreamed),
      _decoder(MakeDecoder(response, _decoderInput)) {
  response.Data.clear();
  // Only a streamed body is copied to the cache while it arrives; one kept in Data can be stored
  // whole by ResponseCache::Store.
  if (_isStreamed && !response.IsFromCache && request.Work().MayUseCache() &&
      ResponseCache::IsCacheable(request.MethodType, response)) {
    _cacheWriter = ResponseCache::PrepareStreamed(request, response);
  }
}

// Keeps what has arrived, even if the body is incomplete.
ResponseBody::~ResponseBody() {
  // Room makes Data larger than what was received, and this cuts off the unused end. Decoded data
  // is appended exactly and needs no cut.
  if (!_isStreamed && !_decoder) _response.Data.resize(_dataLength);
  if (_fragmentLength == 0) return;
  _fragment.SetSize(_fragmentLength);
  _response.AddLastFragment(std::move(_fragment));
}

void ResponseBody::Read(Stream& stream, std::int64_t count) {
  while (count > 0) {
    const std::int64_t received = ReadSome(stream, count);
    if (received <= 0) throw HttpErrors::ServerClosedStream();
    count -= received;
  }
}

void ResponseBody::ReadToEnd(Stream& stream) {
  // A proxy may not end its response to a tunnel request; the body is then the data available now.
  auto* const socket = _request.ReadByteByByte ? dynamic_cast<NetworkStream*>(&stream) : nullptr;
  std::uint8_t next;
  while (!socket || socket->Peek({&next, 1}) > 0) {
    const std::int64_t received = ReadSome(stream, MaxRead);
    if (received <= 0) return;
    _request.DownloadLength = _request.Downloaded.load();
  }
}

std::int64_t ResponseBody::ReadSome(Stream& stream, std::int64_t wanted) {
  const ByteSpan room = Room(std::min(wanted, MaxRead));
  const std::int64_t received = stream.ReadSome(room);
  if (received <= 0) return received;

  // Counts the bytes as transferred, before decompression.
  _request.Downloaded += received;
  _request.Work().DownloadProgressChanged = _response.IsSuccess() || _response.IsFromCache;
  Accept(room.first(static_cast<std::size_t>(received)));
  return received;
}

// Uncompressed bytes are read directly into their destination.
ByteSpan ResponseBody::Room(std::int64_t wanted) {
  ByteSpan room;
  if (_decoder) {
    if (_compressed.IsEmpty()) _compressed = BufferPool::Get(FirstAllocation);
    room = _compressed;
  } else if (_isStreamed) {
    if (_fragment.IsEmpty()) _fragment = BufferPool::Get(_request.StreamFragmentSize(), false);
    room = ByteSpan(_fragment).subspan(_fragmentLength);
  } else {
    Bytes& data = _response.Data;
    if (_dataLength == data.size()) {
      // Data doubles until a step reaches 256 KB, and never grows by more than is still wanted.
      // With 1000000 bytes to read and each step filled, its sizes are 65536, 131072, 262144,
      // 524288, 786432 and 1000000.
      data.resize(_dataLength + std::min<std::size_t>(wanted, std::max(_dataLength, FirstAllocation)));
    }
    room = ByteSpan(data).subspan(_dataLength);
  }
  // Reading more than `wanted` could take bytes that follow the body on the connection.
  return room.first(std::min<std::size_t>(room.size(), wanted));
}

void ResponseBody::Accept(ByteView received) {
  if (_decoder) return Decode(received);
  if (_isStreamed) {
    _fragmentLength += received.size();
    if (_fragmentLength == _fragment.Size()) QueueFragment();
    return;
  }
  _dataLength += received.size();
  if (_dataLength > MaxData) throw engine::NotSupportedError("a body of 2 GB or more must be streamed");
}

void ResponseBody::Decode(ByteView received) {
  _decoderInput.Write(received);
  // Writing leaves the position behind the new bytes; the decoder reads from the same stream and
  // would find nothing there.
  _decoderInput.Seek(0);
  PooledBuffer plain = BufferPool::Get(DeflateCodecStream::WorkBufferSize);
  while (const std::int64_t count = _decoder->Read(plain)) Deliver(plain.First(static_cast<std::size_t>(count)));
  _decoder->SetLength(0);
}

void ResponseBody::Deliver(ByteView plain) {
  if (!_isStreamed) {
    _response.Data.insert(_response.Data.end(), plain.begin(), plain.end());
    if (_response.Data.size() > MaxData) throw engine::NotSupportedError("a body of 2 GB or more must be streamed");
    return;
  }
  while (!plain.empty()) {
    if (_fragment.IsEmpty()) _fragment = BufferPool::Get(_request.StreamFragmentSize(), false);
    const std::size_t count = std::min(plain.size(), _fragment.Size() - _fragmentLength);
    std::memcpy(_fragment.Data() + _fragmentLength, plain.data(), count);
    _fragmentLength += count;
    plain = plain.subspan(count);
    if (_fragmentLength == _fragment.Size()) QueueFragment();
  }
}

void ResponseBody::QueueFragment() {
  _fragment.SetSize(_fragmentLength);
  _fragmentLength = 0;
  // The copy must be made before the move gives the buffer away. The move also leaves `_fragment`
  // empty, which makes the next bytes start a new buffer.
  if (_cacheWriter) _cacheWriter->Write(_fragment);
  _response.AddStreamedFragment(std::move(_fragment));
}

void ResponseBody::Finish() {
  // `_compressed` is fetched by the first read. Without one, as when a response names a coding but
  // has no body, there is nothing to check. The check comes before the cache is finished: if it
  // throws, the writer is later destroyed unfinished and discards its file.
  if (_decoder && !_compressed.IsEmpty()) _decoder->Dispose();
  if (_fragmentLength > 0) QueueFragment();
  if (_cacheWriter) _cacheWriter->Finish();
}

}  // namespace net
