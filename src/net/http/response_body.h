// Receives the bytes of a body: decompresses them if necessary, and stores them in the response's data or, for a
// streamed response, in fragments for the caller and a copy for the cache.
#pragma once

#include <memory>

#include "net/http/types.h"
#include "net/io/buffer_pool.h"
#include "net/io/codec_streams.h"
#include "net/io/pooled_memory_stream.h"

namespace net {

class CacheWriter;

class ResponseBody {
 public:
  ResponseBody(ResponseReader& response, HttpRequest& request);
  ~ResponseBody();

  void Read(Stream& stream, std::int64_t count);  // reads exactly `count` bytes, or throws
  void ReadToEnd(Stream& stream);
  void Finish();  // delivers the rest; throws if the compressed data was damaged or cut short

 private:
  std::int64_t ReadSome(Stream& stream, std::int64_t wanted);
  ByteSpan Room(std::int64_t wanted);
  void Accept(ByteView received);
  void Decode(ByteView received);
  void Deliver(ByteView plain);
  void QueueFragment();

  ResponseReader& _response;
  HttpRequest& _request;
  const bool _isStreamed;

  std::size_t _dataLength = 0;  // the response's Data is larger while the body arrives
  PooledBuffer _fragment;
  std::size_t _fragmentLength = 0;
  std::unique_ptr<CacheWriter> _cacheWriter;

  PooledBuffer _compressed;
  PooledMemoryStream _decoderInput;
  std::unique_ptr<Stream> _decoder;  // null if the body is not compressed
};

}  // namespace net
