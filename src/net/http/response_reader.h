// Reads a response from a stream, however the server frames the body, and decodes gzip and deflate. Callers see it as
// an HttpResponse. Responses of other protocols derive from this class, see ProtocolFactory.
#pragma once

#include <condition_variable>
#include <mutex>

#include "net/http/http_response.h"

namespace net {

class ResponseReader : public HttpResponse, public std::enable_shared_from_this<ResponseReader> {
 public:
  ResponseReader(const HttpRequestPtr& request, std::shared_ptr<Stream> stream, bool isStreamed, bool isFromCache);
  ~ResponseReader() override;

  // False means that nothing usable was received and the request may be sent again; other failures throw. A forced
  // length other than -1 overrides the headers; the body is then stored content, already decoded.
  virtual bool Receive(std::int64_t forcedLength = -1, bool readPayload = true);
  void ReadPayload(std::int64_t forcedLength = -1);
  void ReadRaw(Stream& stream, std::int64_t length);
  void AddHeader(std::string_view name, std::string value);
  bool HasSpareBytes() const;                      // the server sent more than the response
  bool IsCutShort() const { return _isCutShort; }  // the head is complete, but the error page is not
  void Dispose();                                  // releases the stream; status, headers and body remain

  std::vector<PooledBuffer> GetStreamedFragments() override;
  void AddStreamedFragment(PooledBuffer fragment);  // blocks while the queue is full
  void AddLastFragment(PooledBuffer fragment);      // of a body that broke off; never blocks
  bool HasFragments();
  bool HasFullFragmentQueue() const { return _hasFullQueue; }
  void StopStreaming();  // blocked and future calls that add fragments throw CancelledError
  void FinishStreaming();

  std::exception_ptr ReceiveError;  // why Receive returned false, unless the server just hung up
  bool IsProtocolStream = false;    // set by derived classes that keep the connection for themselves

 protected:
  // For derived classes: the input, and functions to parse it. A thread that continues reading must keep its own
  // references to the stream and to the response.
  HttpRequestPtr Request() const { return _request.lock(); }
  const std::shared_ptr<Stream>& Input() const { return _stream; }
  bool IsStopped() const { return _isStopped; }  // the request was aborted
  void ReadHeaders(Stream& stream);
  bool IsChunked() const;  // throws for a transfer encoding that we did not request
  static void ReadChunkEnd(Stream& stream);
  static std::int64_t ReadChunkLength(Stream& stream);

 private:
  bool ReadStatusLine(Stream& stream);
  void ReadBody(HttpRequest& request);
  static HeaderTable ReadHeaderLines(Stream& stream);

  const std::weak_ptr<HttpRequest> _request;
  std::shared_ptr<Stream> _stream;
  bool _isCutShort = false;
  HeaderTable _trailer;  // of a streamed body; kept separate while callbacks may read the headers

  std::mutex _queueLock;
  std::condition_variable _queueChanged;
  std::vector<PooledBuffer> _fragments;
  const std::size_t _maxFragments;
  std::atomic<bool> _hasFullQueue = false;
  std::atomic<bool> _isStopped = false;
};

}  // namespace net
