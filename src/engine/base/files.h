// Crash-safe file operations: a file has its old content or its new one. All failures are IoErrors that name the file.
//
//   Files::Write(Files::DataFolder() + "/" + Files::SafeName(area.name) + ".json", json);
//
// Thread-safe. Tests can use a folder of their own, make any step fail, and inspect what a killed program leaves:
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
  // The folder for persistent data, without a trailing separator. Created if missing; if that fails, writing reports
  // it.
  static std::string DataFolder();
  static void SetDataFolder(std::string folder);              // instead of the user's
  static std::string UserFolder(const std::string& program);  // the usual place for a program's data
  // Locks the data folder until this program ends. False if another program has locked it.
  static bool LockDataFolder();

  static std::string Read(const std::string& path);
  // Writes a new file, flushes it and renames it to `path`, so that a crash leaves the old file intact. `beside` is the
  // path of the new file until then; concurrent writers of one file need different ones.
  static void Write(const std::string& path, std::string_view content, std::string beside = {});
  // Replaces several files of the data folder together, given by name: however the program ends, the next start finds
  // all of the new files or none. The old ones are kept with the ending ".before".
  static void WriteTogether(const std::map<std::string, std::string>& contents);
  // Completes a WriteTogether that the end of the program interrupted. Call this at startup, before reading such files.
  static void FinishWriting();
  static void Move(const std::string& path, const std::string& to);
  // Renames a damaged file instead of deleting it: it may be the only copy, and repairable.
  static void SetAside(const std::string& path);
  static void Delete(const std::string& path);  // a folder with its contents; may be missing

  static bool Exists(const std::string& path);
  static void CreateFolder(const std::string& path);                     // and its parents
  static std::vector<std::string> FilesIn(const std::string& folder);    // names, sorted
  static std::vector<std::string> FoldersIn(const std::string& folder);  // the same

  // Turns any text into a valid file name; different texts give different names. Names from data go through here.
  static std::string SafeName(std::string_view text);
};

// A data folder for one test, deleted afterwards.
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

// While this exists, a step fails for paths that contain `where`. Steps: read, write, rename, delete, list, create.
class FileFault {
 public:
  explicit FileFault(std::string step, std::string where = {});
  ~FileFault();
  FileFault(const FileFault&) = delete;
};

// While this exists, calls `before` before each change that this thread makes on disk.
class FileWatch {
 public:
  explicit FileWatch(std::function<void()> before);
  ~FileWatch();
  FileWatch(const FileWatch&) = delete;
};

}  // namespace engine
