// Files that are either the old ones or the new ones, never half of each. All failures are IoErrors that name the file.
//
//   Files::Write(Files::DataFolder() + "/" + Files::SafeName(area.name) + ".json", json);
//
// Any thread may call. Tests work in a folder of their own, make any step fail, and look at what a program leaves that
// is killed:
//
//   TemporaryFolder folder;
//   FileFault fault("rename");
//   FileWatch watch([&] { moments.push_back(CopyOf(folder)); });
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Files {
 public:
  // Where the program keeps what must last, without a separator at the end. It exists, unless it cannot be made: then
  // whoever writes there hears why.
  static std::string DataFolder();
  static void SetDataFolder(std::string folder);              // in place of the user's own
  static std::string UserFolder(const std::string& program);  // where any program should keep such things
  // Keeps other programs out of the data folder until this one ends. False when another one has it.
  static bool LockDataFolder();

  static std::string Read(const std::string& path);
  // Writes beside the file, flushes and then takes its place, so that a crash leaves the old one whole. Two writers of
  // one file need different names for what stands `beside`.
  static void Write(const std::string& path, std::string_view content, std::string beside = {});
  // Files of the data folder, by name, that take their places together: however the program ends, the next start finds
  // all of them or none. The old ones are kept with the ending ".before".
  static void WriteTogether(const std::map<std::string, std::string>& contents);
  // What a program that ended had no more time for. At the start, before anybody reads such a file.
  static void FinishWriting();
  static void Move(const std::string& path, const std::string& to);
  // Puts a damaged file beside its place: it may be the only copy, and somebody may be able to mend it.
  static void SetAside(const std::string& path);
  static void Delete(const std::string& path);  // a folder with all that is in it; nothing to delete is fine

  static bool Exists(const std::string& path);
  static void CreateFolder(const std::string& path);                     // and those above it
  static std::vector<std::string> FilesIn(const std::string& folder);    // names, sorted
  static std::vector<std::string> FoldersIn(const std::string& folder);  // the same

  // One plain part of a path out of any text; different texts stay different. Names from data go through here.
  static std::string SafeName(std::string_view text);
};

// The data folder of a test; gone at its end.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;

  const std::string& Path() const { return _path; }

 private:
  std::string _path;
  std::string _before;
};

// While it stands, a step fails wherever the path contains `where`. Steps: read, write, rename, delete, list, create.
class FileFault {
 public:
  explicit FileFault(std::string step, std::string where = {});
  ~FileFault();
  FileFault(const FileFault&) = delete;
};

// While it stands, calls `before` before each single change that this thread makes on the disk.
class FileWatch {
 public:
  explicit FileWatch(std::function<void()> before);
  ~FileWatch();
  FileWatch(const FileWatch&) = delete;
};

}  // namespace engine
