// All file access of the client library: cookies, cached responses and file: URIs go through this interface, so that a
// platform or a test can supply its own storage. Failures throw IoError. New files are readable by their owner only.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "net/io/stream.h"

namespace net {

enum class FileOpenMode {
  Create,    // empty, for reading and writing
  OpenRead,  // must exist
  Append,    // writes at the end; created if missing
};

class FileSystemService {
 public:
  virtual ~FileSystemService() = default;

  virtual void CreateDirectory(const std::string& path) = 0;  // and its parents
  virtual bool DirectoryExists(const std::string& path) = 0;
  virtual std::vector<std::string> ListFiles(const std::string& path) = 0;  // full paths, sorted; not recursive
  virtual void DeleteFile(const std::string& path) = 0;                     // a missing file is not an error
  virtual bool FileExists(const std::string& path) = 0;
  virtual std::unique_ptr<Stream> OpenFile(const std::string& path, FileOpenMode mode) = 0;

  // Atomically replaces `path` with the complete file `by`.
  virtual void ReplaceFile(const std::string& path, const std::string& by) = 0;

  // Locks the folder against other threads and processes until the result is destroyed. If another holder hangs, the
  // call stops waiting after a few seconds and returns anyway.
  virtual std::shared_ptr<void> LockFolder(const std::string& /*path*/) { return nullptr; }

  // Writes to a temporary file, then replaces `path` with it. If anything fails, the old content stays.
  void Save(const std::string& path, const std::function<void(Stream&)>& write);
};

class LocalFileSystemService : public FileSystemService {
 public:
  void CreateDirectory(const std::string& path) override;
  bool DirectoryExists(const std::string& path) override;
  std::vector<std::string> ListFiles(const std::string& path) override;
  void DeleteFile(const std::string& path) override;
  bool FileExists(const std::string& path) override;
  std::unique_ptr<Stream> OpenFile(const std::string& path, FileOpenMode mode) override;
  void ReplaceFile(const std::string& path, const std::string& by) override;
  std::shared_ptr<void> LockFolder(const std::string& path) override;
};

}  // namespace net
