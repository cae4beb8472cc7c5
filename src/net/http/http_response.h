// The answer to a request: status, headers and body. It reads itself from a stream, in whichever way the server
// frames the body, and decodes gzip and deflate.
//
// A request that streams gets its body in fragments: its callback is called whenever the queue is full and once more
// at the end, and takes them. Until then the reader waits, so a download of any size needs little memory.
//
//   for (const PooledBuffer& fragment : response->GetStreamedFragments()) file.Write(fragment);
//   if (response->IsStreamingFinished) Show("done");
//
// Responses of other protocols derive from this class, see ProtocolFactory.
#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <optional>

#include "net/http/header_table.h"
#include "net/http/types.h"
#include "net/io/buffer_pool.h"

namespace net {

// Which part of the whole a partial response carries; a length of -1 stands for an unknown total.
struct HttpRange {
  std::int64_t FirstBytePos = 0;
  std::int64_t LastBytePos = 0;
  std::int64_t ContentLength = -1;
  bool IsValid = false;
};

class HttpResponse : public std::enable_shared_from_this<HttpResponse> {
 public:
  HttpResponse(const HttpRequestPtr& request, std::shared_ptr<Stream> stream, bool isStreamed, bool isFromCache);
  virtual ~HttpResponse();
  HttpResponse(const HttpResponse&) = delete;

  // False means that nothing usable came and the request may be sent again; errors mean failure. A forced length
  // other than -1 replaces what the headers say about the body, which is then stored content, decoded already.
  virtual bool Receive(std::int64_t forcedLength = -1, bool readPayload = true);

  bool IsSuccess() const { return (StatusCode >= 200 && StatusCode < 300) || StatusCode == 304; }
  std::string GetDataAsText() const;  // with replacement characters where it is no UTF-8

  // Names in any letter case.
  const std::vector<std::string>* GetHeaderValues(std::string_view name) const;
  const std::string* GetFirstHeaderValue(std::string_view name) const;
  bool HasHeaderWithValue(std::string_view name, std::string_view value) const;  // ignores the value's case too
  bool HasHeader(std::string_view name) const { return GetHeaderValues(name); }
  void AddHeader(std::string_view name, std::string value);
  std::optional<HttpRange> GetRange() const;  // throws FormatError where the header is malformed

  std::vector<PooledBuffer> GetStreamedFragments();  // those that wait, perhaps none

  int VersionMajor = 0;
  int VersionMinor = 0;
  int StatusCode = 0;
  std::string Message;
  HeaderTable Headers;                           // names in lower case
  Bytes Data;                                    // the decoded body, unless it is streamed
  std::vector<std::shared_ptr<Cookie>> Cookies;  // that came with it
  bool IsFromCache;
  std::shared_ptr<const CacheEntry> CacheRecord;
  const bool IsStreamed;
  std::atomic<bool> IsStreamingFinished = false;
  bool IsUpgraded = false;        // speaks another protocol now
  bool IsProtocolStream = false;  // set by derived classes that keep the connection to themselves

  // For the library.
  HttpRequestPtr Request() const { return _request.lock(); }
  bool HasSpareBytes() const;  // the server sent more than its answer
  void ReadPayload(std::int64_t forcedLength = -1);
  void ReadRaw(Stream& stream, std::int64_t length);
  void AddStreamedFragment(PooledBuffer fragment);  // waits while the queue is full
  bool HasFullFragmentQueue() const { return _hasFullQueue; }
  void StopStreaming();  // whoever waits, or would, fails with a CancelledError
  void FinishStreaming();
  void Dispose();  // lets go of the stream; status, headers and body stay

 protected:
  // For derived classes: what a response is read from, and the pieces that it is read with. A thread that goes on
  // reading keeps its own reference to the stream, and to the response.
  const std::shared_ptr<Stream>& Input() const { return _stream; }
  bool IsStopped() const { return _isStopped; }  // the request was aborted
  void ReadHeaders(Stream& stream);
  static std::string ReadTo(Stream& stream, char terminator);
  static std::int64_t ReadChunkLength(Stream& stream);

 private:
  bool ReadStatusLine(Stream& stream);
  static HeaderTable ReadHeaderLines(Stream& stream);

  const std::weak_ptr<HttpRequest> _request;
  std::shared_ptr<Stream> _stream;
  HeaderTable _trailer;  // of a streamed body, kept apart while the callbacks may read the headers

  std::mutex _queueLock;
  std::condition_variable _queueChanged;
  std::vector<PooledBuffer> _fragments;
  const std::size_t _maxFragments;
  std::atomic<bool> _hasFullQueue = false;
  std::atomic<bool> _isStopped = false;
};

}  // namespace net
