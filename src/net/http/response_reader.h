// How an answer comes to be: it reads itself from a stream, in whichever way the server frames the body, and decodes
// gzip and deflate. Callers see an HttpResponse. Answers in other protocols derive from this class, see
// ProtocolFactory.
#pragma once

#include <condition_variable>
#include <mutex>

#include "net/http/http_response.h"

namespace net {

class ResponseReader : public HttpResponse, public std::enable_shared_from_this<ResponseReader> {
 public:
  ResponseReader(const HttpRequestPtr& request, std::shared_ptr<Stream> stream, bool isStreamed, bool isFromCache);
  ~ResponseReader() override;

  // False means that nothing usable came and the request may be sent again; errors mean failure. A forced length
  // other than -1 replaces what the headers say about the body, which is then stored content, decoded already.
  virtual bool Receive(std::int64_t forcedLength = -1, bool readPayload = true);
  void ReadPayload(std::int64_t forcedLength = -1);
  void ReadRaw(Stream& stream, std::int64_t length);
  void AddHeader(std::string_view name, std::string value);
  bool HasSpareBytes() const;                      // the server sent more than its answer
  bool IsCutShort() const { return _isCutShort; }  // the head is whole, the page about what went wrong is not
  void Dispose();                                  // lets go of the stream; status, headers and body stay

  std::vector<PooledBuffer> GetStreamedFragments() override;
  void AddStreamedFragment(PooledBuffer fragment);  // waits while the queue is full
  bool HasFullFragmentQueue() const { return _hasFullQueue; }
  void StopStreaming();  // whoever waits, or would, fails with a CancelledError
  void FinishStreaming();

  std::exception_ptr ReceiveError;  // why Receive said false, unless the server just hung up
  bool IsProtocolStream = false;    // set by derived classes that keep the connection to themselves

 protected:
  // For derived classes: what a response is read from, and the pieces that it is read with. A thread that goes on
  // reading keeps its own reference to the stream, and to the response.
  HttpRequestPtr Request() const { return _request.lock(); }
  const std::shared_ptr<Stream>& Input() const { return _stream; }
  bool IsStopped() const { return _isStopped; }  // the request was aborted
  void ReadHeaders(Stream& stream);
  bool IsChunked() const;  // throws where the body is coded in a way that nobody asked for
  static std::string ReadTo(Stream& stream, char terminator);
  static std::int64_t ReadChunkLength(Stream& stream);

 private:
  bool ReadStatusLine(Stream& stream);
  void ReadBody(HttpRequest& request);
  static HeaderTable ReadHeaderLines(Stream& stream);

  const std::weak_ptr<HttpRequest> _request;
  std::shared_ptr<Stream> _stream;
  bool _isCutShort = false;
  HeaderTable _trailer;  // of a streamed body, kept apart while the callbacks may read the headers

  std::mutex _queueLock;
  std::condition_variable _queueChanged;
  std::vector<PooledBuffer> _fragments;
  const std::size_t _maxFragments;
  std::atomic<bool> _hasFullQueue = false;
  std::atomic<bool> _isStopped = false;
};

}  // namespace net
