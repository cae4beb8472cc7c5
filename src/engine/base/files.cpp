/*
 * Reads, lists and replaces files so that an interrupted write leaves the old content or the new.
 * Content goes to a side file, is flushed, and takes its final name by a rename, after which the
 * folder is flushed. WriteTogether does this for a group through a folder, and FinishWriting
 * completes a group that was committed but not yet moved into place. Begin lets a test make a
 * named step fail, and Change tells a FileWatch that the disk is about to change.
 */
#include "engine/base/files.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <pwd.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <utility>

#include "engine/base/errors.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

std::mutex lock;  // guards the variables below
std::string dataFolder;
std::string faultStep, faultPlace;

// One per thread, so it needs no lock: a FileWatch sees only the changes of the thread that made
// it.
thread_local std::function<void()> beforeChange;

// Clean-up after a failure and the creation of the data folder in DataFolder do not call this.
void Change() {
  if (beforeChange) beforeChange();
}

[[noreturn]] void Throw(std::string_view step, const std::string& path, std::string_view why) {
  throw IoError(fmt::format("{} \"{}\": {}", step, path, why));
}

void Begin(std::string_view step, const std::string& path) {
  const std::lock_guard guard(lock);
  // An empty faultStep matches no step, as each has a name; an empty faultPlace matches every
  // path.
  if (step == faultStep && path.find(faultPlace) != path.npos) Throw(step, path, "fails as the test asked");
}

void Check(const std::error_code& error, std::string_view step, const std::string& path) {
  if (error) Throw(step, path, error.message());
}

// A file descriptor that closes itself.
class Handle {
 public:
  // Keeps a view of `step` and a reference to `path`, so both must outlive the Handle.
  Handle(const std::string& path, int flags, std::string_view step) : _step(step), _path(path) {
    if (flags & O_CREAT) Change();
    _file = ::open(path.c_str(), flags | O_CLOEXEC, 0644);
    if (_file < 0) Fail();
  }
  ~Handle() {
    if (_file >= 0) ::close(_file);
  }
  Handle(const Handle&) = delete;

  std::size_t Read(char* to, std::size_t size) {
    return Done([&] { return ::read(_file, to, size); });
  }
  void Write(std::string_view content) {
    while (!content.empty()) {
      Change();
      // A write may take only part of the content: if 4 of 10 bytes are taken, the loop goes on
      // with the other 6.
      content.remove_prefix(Done([&] { return ::write(_file, content.data(), content.size()); }));
    }
  }
  void Flush() {
    Change();
    Done([&] { return ::fsync(_file); });
  }
  void Close() {
    // The descriptor is forgotten before the result is checked, so the destructor cannot close it
    // a second time. Unlike the destructor, this reports a failure.
    if (::close(std::exchange(_file, -1)) != 0) Fail();
  }

 private:
  template <class F>
  std::size_t Done(F call) {
    while (true) {
      if (const auto result = call(); result >= 0) return static_cast<std::size_t>(result);
      // A call interrupted by a signal has done nothing and is repeated.
      if (errno != EINTR) Fail();
    }
  }
  [[noreturn]] void Fail() const { Throw(_step, _path, std::strerror(errno)); }

  int _file = -1;
  std::string_view _step;
  const std::string& _path;
};

void WriteNew(const std::string& path, std::string_view content) {
  Handle file(path, O_WRONLY | O_CREAT | O_TRUNC, "write");
  file.Write(content);
  // Must come before the caller's rename, or a power cut could leave the final name on incomplete
  // content.
  file.Flush();
  file.Close();
}

void Rename(const std::string& path, const std::string& to) {
  Begin("rename", to);
  Change();
  std::error_code error;
  fs::rename(path, to, error);
  Check(error, "rename", to);
}

// Renames must survive a power cut too.
void FlushFolder(const std::string& folder) {
  // The temporary path lives until the end of this statement, which covers Flush. An empty folder
  // means the current one.
  Handle(folder.empty() ? "." : folder, O_RDONLY | O_DIRECTORY, "write").Flush();
}

std::vector<std::string> NamesIn(const std::string& folder, bool isFolder) {
  Begin("list", folder);
  std::error_code error;
  std::vector<std::string> names;
  for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
    std::error_code ignored;  // for an entry that was just deleted
    // An entry that cannot be examined counts as a file.
    if (entry->is_directory(ignored) == isFolder) names.push_back(entry->path().filename().string());
  }
  Check(error, "list", folder);
  // The file system lists entries in no fixed order.
  std::ranges::sort(names);
  return names;
}

}  // namespace

std::string Files::UserFolder(const std::string& program) {
  const auto* shared = std::getenv("XDG_DATA_HOME");
  // A relative or empty value is ignored, and the home folder is used instead.
  if (shared && shared[0] == '/') return std::string(shared) + "/" + program;
  const auto* home = std::getenv("HOME");
  if (!home || !home[0]) {
    const passwd* const user = ::getpwuid(::getuid());
    home = user ? user->pw_dir : "/tmp";
  }
  return std::string(home) + "/.local/share/" + program;
}

std::string Files::DataFolder() {
  std::string folder;
  {
    const std::lock_guard guard(lock);
    if (dataFolder.empty()) dataFolder = UserFolder("cellarlight");
    folder = dataFolder;
  }
  std::error_code willFailAgain;
  // Runs on each call, outside the lock; a failure shows when the folder is used.
  fs::create_directories(folder, willFailAgain);
  return folder;
}

bool Files::LockDataFolder() {
  static int file = -1;  // closed, and so unlocked, when the program ends
  // Readable by the owner only: other users could otherwise lock it and keep the game from starting.
  if (file < 0) file = ::open((DataFolder() + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  // False only if another holder has the lock. If the file cannot be opened or locking fails
  // otherwise, the program may go on.
  return file < 0 || ::flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

// "/data//" becomes "/data", while "/" stays. An empty name makes DataFolder choose the default
// again.
void Files::SetDataFolder(std::string folder) {
  while (folder.size() > 1 && folder.back() == '/') folder.pop_back();
  const std::lock_guard guard(lock);
  dataFolder = std::move(folder);
}

std::string Files::Read(const std::string& path) {
  Begin("read", path);
  Handle file(path, O_RDONLY, "read");
  std::string content;
  // Reads until a read returns nothing instead of asking for the size, so a file that grows
  // meanwhile is no problem.
  for (std::size_t count = 1; count > 0;) {
    constexpr std::size_t Piece = 1 << 16;
    const auto size = content.size();
    content.resize(size + Piece);
    count = file.Read(content.data() + size, Piece);
    content.resize(size + count);
  }
  return content;
}

void Files::Write(const std::string& path, std::string_view content, std::string beside) {
  if (beside.empty()) beside = path + ".new";
  try {
    Begin("write", path);
    WriteNew(beside, content);
    // `beside` must be on the same file system as `path` for the rename to work. If only the
    // folder flush fails, this throws although `path` already has the new content.
    Move(beside, path);
  } catch (...) {
    ::unlink(beside.c_str());
    throw;
  }
}

// The new files are written to a folder of their own. Once all are complete, the folder gets the name that
// FinishWriting looks for; that rename commits the change.
void Files::WriteTogether(const std::map<std::string, std::string>& contents) {
  // Completes an earlier group first; the rename below cannot replace a "saved" folder that still
  // holds files.
  FinishWriting();
  const std::string folder = DataFolder(), unfinished = folder + "/saving", whole = folder + "/saved";
  try {
    // Files left by an interrupted call would otherwise be committed with this group.
    Delete(unfinished);
    CreateFolder(unfinished);
    for (const auto& [name, content] : contents) {
      // Names must be plain file names, as no subfolders are created here.
      const std::string path = unfinished + "/" + name;
      Begin("write", path);
      WriteNew(path, content);
    }
    // The entries must be on disk before the rename that declares them complete.
    FlushFolder(unfinished);
    Rename(unfinished, whole);
    FlushFolder(folder);
  } catch (...) {
    std::error_code ignored;  // the next call tries again
    fs::remove_all(unfinished, ignored);
    throw;
  }
  FinishWriting();
}

void Files::FinishWriting() {
  const std::string folder = DataFolder(), whole = folder + "/saved";
  if (!Exists(whole)) return;
  for (const std::string& name : FilesIn(whole)) {
    const std::string path = folder + "/" + name;
    // Keeps one previous version. After a stop between the two renames, `path` is absent, so the
    // next run leaves ".before" alone and only moves the new file in. Files already moved are no
    // longer in `whole`.
    if (Exists(path)) Rename(path, path + ".before");
    Rename(whole + "/" + name, path);
  }
  Delete(whole);  // not flushed: a power cut undoes the latest steps first, and the folder is found again
}

void Files::Move(const std::string& path, const std::string& to) {
  Rename(path, to);
  FlushFolder(fs::path(to).parent_path().string());
}

void Files::SetAside(const std::string& path) {
  std::string aside = path + ".damaged";
  // Tries "x.damaged", "x.damaged2", "x.damaged3" and so on, so earlier damaged copies are kept.
  for (int number = 2; Exists(aside); ++number) aside = fmt::format("{}.damaged{}", path, number);
  Move(path, aside);
}

void Files::Delete(const std::string& path) {
  Begin("delete", path);
  Change();
  std::error_code error;
  // Removes a folder with its contents; a path that does not exist is no error.
  fs::remove_all(path, error);
  Check(error, "delete", path);
}

bool Files::Exists(const std::string& path) {
  std::error_code error;
  // Also false if the path cannot be examined.
  return fs::exists(path, error);
}

void Files::CreateFolder(const std::string& path) {
  Begin("create", path);
  Change();
  std::error_code error;
  fs::create_directories(path, error);
  Check(error, "create", path);
}

std::vector<std::string> Files::FilesIn(const std::string& folder) { return NamesIn(folder, false); }
std::vector<std::string> Files::FoldersIn(const std::string& folder) { return NamesIn(folder, true); }

std::string Files::SafeName(std::string_view text) {
  // No other text gives a lone "%", because a percent sign in the text becomes "%25".
  if (text.empty()) return "%";
  std::string name;
  for (const char c : text) {
    // Bytes above 127 pass unchanged, which keeps UTF-8 letters whole. "a/b" becomes "a%2Fb", and
    // ".." becomes "%2E.".
    const bool isPlain = static_cast<unsigned char>(c) >= ' ' && c != 127 && !std::strchr("%/\\:*?\"<>|", c);
    const bool isHidden = c == '.' && name.empty();  // also "." and ".."
    if (isPlain && !isHidden) {
      name += c;
    } else {
      name += fmt::format("%{:02X}", static_cast<unsigned char>(c));
    }
  }
  return name;
}

TemporaryFolder::TemporaryFolder() : _path((fs::temp_directory_path() / "cellarlight-XXXXXX").string()) {
  // mkdtemp writes the chosen name over the X characters in _path.
  if (!::mkdtemp(_path.data())) Throw("create", _path, std::strerror(errno));
  const std::lock_guard guard(lock);
  // Nested folders must be destroyed in reverse order, as each restores the one it found.
  _before = std::exchange(dataFolder, _path);
}

TemporaryFolder::~TemporaryFolder() {
  std::error_code ignored;
  fs::remove_all(_path, ignored);
  const std::lock_guard guard(lock);
  dataFolder = _before;
}

// There is one fault for all threads: a second FileFault replaces the first, and destroying either
// ends it.
FileFault::FileFault(std::string step, std::string where) {
  const std::lock_guard guard(lock);
  faultStep = std::move(step);
  faultPlace = std::move(where);
}

FileFault::~FileFault() {
  const std::lock_guard guard(lock);
  faultStep.clear();
}

FileWatch::FileWatch(std::function<void()> before) { beforeChange = std::move(before); }
// Clears the hook rather than restoring an earlier one, and must run on the thread that set it.
FileWatch::~FileWatch() { beforeChange = {}; }

}  // namespace engine
