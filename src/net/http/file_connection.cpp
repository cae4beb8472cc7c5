/*
 * Answers a request for a local file by writing an HTTP response head into memory, placing the
 * file behind it, and letting ResponseReader parse the two as one response. The rest of the
 * library therefore needs no separate path for files. A file that cannot be read ends in an
 * exception, not in an error status.
 */
#include "net/http/file_connection.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/response_reader.h"
#include "net/io/http_extensions.h"
#include "net/io/pooled_memory_stream.h"
#include "net/io/wrapped_write_stream.h"

namespace net {

void FileConnection::Abort(ConnectionState newState) {
  HttpConnectionBase::Abort(newState);
  throw engine::NotImplementedError("reading a file cannot be aborted");
}

HttpConnectionBase::Outcome FileConnection::WorkerMain(const HttpRequestPtr& request) {
  const std::shared_ptr<Stream> file =
      HttpLibraryManager::FileSystem()->OpenFile(request->GetUri().LocalPath(), FileOpenMode::OpenRead);
  const auto stream = std::make_shared<WrappedWriteStream>(
      std::vector<std::shared_ptr<Stream>>{std::make_shared<PooledMemoryStream>(), file});
  HttpExtensions::WriteLine(*stream, "HTTP/1.1 200 OK");
  HttpExtensions::WriteLine(*stream, "Content-Type: application/octet-stream");
  // The line break in the text and the one that WriteLine adds form the empty line that ends the
  // head.
  HttpExtensions::WriteLine(*stream, fmt::format("Content-Length: {}\r\n", file->Length()));
  // Writing has moved the position behind the head, but the reader must start at the status line.
  stream->Seek(0);

  const auto response = std::make_shared<ResponseReader>(request, stream, request->UseStreaming(), false);
  // A streamed response is handed out before Receive reads the file, not after it.
  if (response->IsStreamed) Publish(request, response);
  if (!response->Receive()) throw engine::IoError("the file cannot be read");
  return {.response = response};
}

}  // namespace net
