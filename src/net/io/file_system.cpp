/*
 * Implements file access on POSIX calls and C streams, and the safe way to save a file. Save
 * writes a neighbouring temporary file through OpenFile, closes it and lets ReplaceFile flush and
 * rename it, so readers find either the old or the new content. Failed system calls become IoError
 * with the path and the system's message. Save takes no lock itself; callers that may save the
 * same path at once need LockFolder around it.
 */
#include "net/io/file_system.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <system_error>
#include <thread>
#include <utility>

#include "engine/base/errors.h"
#include "net/io/settings.h"

namespace net {
namespace {

// The default argument reads errno at the moment of the call. A caller that runs other calls after
// the failure must save the code first and pass it.
[[noreturn]] void Fail(const std::string& path, std::string_view what, int code = errno) {
  throw engine::IoError(fmt::format("{}: {}: {}", path, what, std::generic_category().message(code)));
}

// Owns a buffered C file from construction until Dispose or destruction. `_file` is null after
// Dispose, which makes the Can... methods return false and the other operations throw.
class FileStream : public Stream {
 public:
  FileStream(std::string path, FileOpenMode mode) : _path(std::move(path)), _mode(mode) {
    // open() would stop at the zero character and use a different file: "a\0b" would open "a".
    if (_path.find('\0') != std::string::npos) Fail(_path, "cannot be opened", EINVAL);
    const int flags = mode == FileOpenMode::Create     ? O_RDWR | O_CREAT | O_TRUNC
                      : mode == FileOpenMode::OpenRead ? O_RDONLY
                                                       : O_WRONLY | O_CREAT | O_APPEND;
    // The permissions apply only if the call creates the file; an existing one keeps its own.
    // O_CLOEXEC keeps the descriptor out of programs started later.
    const int file = open(_path.c_str(), flags | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (file < 0) Fail(_path, "cannot be opened");
    // The mode must match the flags above. fdopen does not truncate, even with "w+"; O_TRUNC has
    // done that already.
    _file = fdopen(file, mode == FileOpenMode::Create ? "w+" : mode == FileOpenMode::OpenRead ? "r" : "a");
    if (!_file) {
      close(file);
      Fail(_path, "cannot be opened", ENOMEM);
    }
    struct stat status;
    // Opening a folder for reading succeeds on POSIX, so it has to be refused here.
    if (fstat(fileno(_file), &status) != 0 || S_ISDIR(status.st_mode)) {
      // The destructor does not run when the constructor throws, so the file must be closed by
      // hand.
      std::fclose(_file);
      Fail(_path, "cannot be opened", EISDIR);
    }
    // Allowed only before the first read or write on the stream.
    std::setvbuf(_file, nullptr, _IOFBF, 4096);
  }
  ~FileStream() override {
    // A destructor cannot report that the last buffered bytes failed to be written. Call Dispose
    // first where that matters.
    if (_file) std::fclose(_file);
  }

  bool CanRead() const override { return _file && _mode != FileOpenMode::Append; }
  bool CanWrite() const override { return _file && _mode != FileOpenMode::OpenRead; }
  bool CanSeek() const override { return _file; }

  std::int64_t Read(ByteSpan target) override {
    TurnTo(Use::Reading);
    const auto count = std::fread(target.data(), 1, target.size(), _file);
    // fread returns less than requested only at the end of the file or on an error, and ferror
    // tells these apart. At the end the result is 0.
    if (count < target.size() && std::ferror(_file)) FailHere("cannot be read");
    return static_cast<std::int64_t>(count);
  }

  // The bytes may stay in the buffer, so a full disk may show only in a later Write, Flush,
  // SetLength or Dispose.
  void Write(ByteView data) override {
    TurnTo(Use::Writing);
    if (std::fwrite(data.data(), 1, data.size(), _file) != data.size()) FailHere("cannot be written");
  }

  void Flush() override {
    CheckDisposed();
    if (CanWrite() && std::fflush(_file) != 0) FailHere("cannot be written");
  }

  std::int64_t Seek(std::int64_t offset, SeekOrigin origin) override {
    CheckDisposed();
    // Indexed by the numeric value of SeekOrigin, so both must keep the same order.
    static constexpr int Origins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    if (fseeko(_file, offset, Origins[static_cast<int>(origin)]) != 0) Fail(_path, "cannot seek");
    return ftello(_file);
  }

  std::int64_t Position() const override {
    CheckDisposed();
    return ftello(_file);
  }

  std::int64_t Length() const override {
    CheckDisposed();
    // fstat knows nothing of bytes that are still in the buffer.
    if (CanWrite()) std::fflush(_file);
    struct stat status;
    if (fstat(fileno(_file), &status) != 0) Fail(_path, "its length cannot be read");
    return status.st_size;
  }

  void SetLength(std::int64_t length) override {
    // Bytes left in the buffer would otherwise be written after the cut and could lengthen the
    // file again.
    Flush();
    if (ftruncate(fileno(_file), length) != 0) Fail(_path, "its length cannot be changed");
    // A position behind the new end would make the next write leave a gap of zeros. After cutting
    // 6 bytes to 5, position 6 becomes 5.
    if (Position() > length) Seek(length, SeekOrigin::Begin);
  }

  void Dispose() override {
    // The member is cleared before the result is known, so a second Dispose does nothing and the
    // destructor never closes the file twice, even if this call throws.
    if (_file && std::fclose(std::exchange(_file, nullptr)) != 0) Fail(_path, "cannot be written");
  }

 private:
  enum class Use { None, Reading, Writing };

  void CheckDisposed() const {
    if (!_file) throw engine::ObjectDisposedError(_path + ": the file is closed");
  }

  // C files require a seek between reading and writing.
  void TurnTo(Use use) {
    CheckDisposed();
    if (_use != Use::None && _use != use) fseeko(_file, 0, SEEK_CUR);
    _use = use;
  }

  [[noreturn]] void FailHere(std::string_view what) {
    // Saved first because clearerr could change errno. The error mark must go, or a later read
    // that merely reaches the end would count as failed.
    const int code = errno;
    std::clearerr(_file);
    Fail(_path, what, code);
  }

  const std::string _path;
  const FileOpenMode _mode;
  std::FILE* _file;
  Use _use = Use::None;
};

// Formats the message only if the logger wants it, so calls cost little at other levels.
template <class... A>
void LogVerbose(fmt::format_string<const A&...> format, const A&... arguments) {
  const auto logger = HttpSettings::GetLogger();
  if (logger->IsVerbose()) logger->Verbose("LocalFileSystemService", fmt::format(format, arguments...));
}

}  // namespace

void FileSystemService::Save(const std::string& path, const std::function<void(Stream&)>& write) {
  // The same folder means the same file system, which rename() requires.
  const std::string unfinished = path + ".new";
  try {
    DeleteFile(unfinished);  // a suspended program may still be writing to the old one
    const auto stream = OpenFile(unfinished, FileOpenMode::Create);
    write(*stream);
    // Must come before the replacement: it writes the buffered rest, and if that fails, the
    // exception keeps the old file in place.
    stream->Dispose();
    ReplaceFile(path, unfinished);
  } catch (...) {
    try {
      DeleteFile(unfinished);
    } catch (const std::exception&) {
      // Report the first failure.
    }
    throw;
  }
}

void LocalFileSystemService::CreateDirectory(const std::string& path) {
  LogVerbose("create folder {}", path);
  std::error_code error;
  // True only if the folder was created now; an existing one keeps its permissions.
  const bool isNew = std::filesystem::create_directories(path, error);
  if (error) Fail(path, "cannot be created", error.value());
  if (isNew) chmod(path.c_str(), S_IRWXU);  // otherwise other users could list and lock it
}

bool LocalFileSystemService::DirectoryExists(const std::string& path) {
  std::error_code error;
  const bool exists = std::filesystem::is_directory(path, error);
  LogVerbose("folder {} exists: {}", path, exists);
  return exists;
}

std::vector<std::string> LocalFileSystemService::ListFiles(const std::string& path) {
  std::vector<std::string> files;
  std::error_code error;
  std::filesystem::directory_iterator at(path, error);
  for (; !error && at != std::filesystem::directory_iterator(); at.increment(error)) {
    // A separate code, so that a file deleted during the listing is skipped instead of ending the
    // loop with an error.
    std::error_code goneMeanwhile;
    if (at->is_regular_file(goneMeanwhile)) files.push_back(at->path().string());
  }
  if (error) Fail(path, "cannot be listed", error.value());
  // The system returns entries in no particular order.
  std::ranges::sort(files);
  LogVerbose("files in {}: {}", path, files.size());
  return files;
}

void LocalFileSystemService::DeleteFile(const std::string& path) {
  LogVerbose("delete {}", path);
  if (unlink(path.c_str()) != 0 && errno != ENOENT) Fail(path, "cannot be deleted");
}

bool LocalFileSystemService::FileExists(const std::string& path) {
  std::error_code error;
  const auto status = std::filesystem::status(path, error);
  // Both answers come from one status query, so a change in between cannot mix them. Anything that
  // exists and is no folder counts as a file.
  const bool exists = std::filesystem::exists(status) && !std::filesystem::is_directory(status);
  LogVerbose("file {} exists: {}", path, exists);
  return exists;
}

std::unique_ptr<Stream> LocalFileSystemService::OpenFile(const std::string& path, FileOpenMode mode) {
  LogVerbose("open {} in mode {}", path, static_cast<int>(mode));
  // FileStream treats every value other than the first two modes as Append, so unknown ones must
  // be stopped here.
  if (mode < FileOpenMode::Create || mode > FileOpenMode::Append) {
    throw engine::NotImplementedError(fmt::format("{}: unknown mode {}", path, static_cast<int>(mode)));
  }
  return std::make_unique<FileStream>(path, mode);
}

void LocalFileSystemService::ReplaceFile(const std::string& path, const std::string& by) {
  LogVerbose("replace {} by {}", path, by);
  // Flush the content first; otherwise a power failure could leave the new name without its data.
  const int file = open(by.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) Fail(by, "cannot be opened");
  const int result = fsync(file);
  // close() may overwrite errno.
  const int code = errno;
  close(file);
  if (result != 0) Fail(by, "cannot be written", code);
  if (std::rename(by.c_str(), path.c_str()) != 0) Fail(path, "cannot be replaced");
}

std::shared_ptr<void> LocalFileSystemService::LockFolder(const std::string& path) {
  const int folder = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (folder < 0) Fail(path, "cannot be locked");
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(3);
  // A flock belongs to the opened descriptor, so two calls exclude each other even within one
  // process. The loop ends with the lock, after 3 seconds, or at once on an error other than
  // EWOULDBLOCK; in the last two cases the caller continues without the lock.
  while (flock(folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK && std::chrono::steady_clock::now() < end) {
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  // The deleter runs although the pointer is null. The result therefore compares equal to nullptr
  // and cannot tell whether the lock was obtained.
  return {nullptr, [folder](void*) { close(folder); }};  // which unlocks it
}

}  // namespace net
