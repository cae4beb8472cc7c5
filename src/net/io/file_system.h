// All file access of the client library: cookies, cached answers and file addresses go through this interface, so that
// a platform or a test can bring its own storage. Failures throw IoError. New files are for their owner's eyes alone.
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
  Append,    // writing at its end; made when missing
};

class FileSystemService {
 public:
  virtual ~FileSystemService() = default;

  virtual void CreateDirectory(const std::string& path) = 0;  // and its parents
  virtual bool DirectoryExists(const std::string& path) = 0;
  virtual std::vector<std::string> ListFiles(const std::string& path) = 0;  // full paths, sorted; no subfolders
  virtual void DeleteFile(const std::string& path) = 0;                     // a missing file is no error
  virtual bool FileExists(const std::string& path) = 0;
  virtual std::unique_ptr<Stream> OpenFile(const std::string& path, FileOpenMode mode) = 0;

  // Puts a complete file in the place of another, in one step.
  virtual void ReplaceFile(const std::string& path, const std::string& by) = 0;

  // Until the result is gone, whoever else locks this folder waits, also in other programs. Nobody waits for ever: for
  // one that hangs it is a few seconds.
  virtual std::shared_ptr<void> LockFolder(const std::string& /*path*/) { return nullptr; }

  // Writes a file beside `path` and then replaces it: whatever fails, the old content stays.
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
