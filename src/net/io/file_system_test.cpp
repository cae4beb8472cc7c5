/*
 * Tests the local file service on real files in a temporary folder: open modes, switching between
 * reading and writing, listing, deleting, saving, locking and logging. The fixture's helpers write
 * or read a whole file through the service itself, so most checks compare its content afterwards.
 */
#include "net/io/file_system.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "net/io/settings.h"
#include "net/io/testing.h"

namespace net {
namespace {

using testing::ElementsAre;

class LocalFileSystemServiceTest : public testing::Test {
 protected:
  std::string Content(const std::string& path) { return ReadAll(*_files.OpenFile(path, FileOpenMode::OpenRead)); }
  void Write(const std::string& path, FileOpenMode mode, std::string_view text) {
    const auto file = _files.OpenFile(path, mode);
    file->Write(AsBytes(text));
    file->Dispose();
  }

  LocalFileSystemService _files;
  engine::TemporaryFolder _data;
  // Initialized after `_data`, whose path it uses. The folders a/b do not exist until a test
  // creates them.
  const std::string _path = _data.Path() + "/a/b/file";
};

TEST_F(LocalFileSystemServiceTest, OpensFilesInThreeModes) {
  EXPECT_THROW(_files.OpenFile(_path, FileOpenMode::Create), engine::IoError);
  _files.CreateDirectory(_data.Path() + "/a/b");
  EXPECT_THROW(_files.OpenFile(_path, FileOpenMode::OpenRead), engine::IoError);
  EXPECT_THROW(_files.OpenFile(_data.Path(), FileOpenMode::OpenRead), engine::IoError);
  // 3 is one past Append, the last valid mode.
  EXPECT_THROW(_files.OpenFile(_path, static_cast<FileOpenMode>(3)), engine::NotImplementedError);

  Write(_path, FileOpenMode::Append, "one");
  Write(_path, FileOpenMode::Append, " two");
  EXPECT_EQ(Content(_path), "one two");
  Write(_path, FileOpenMode::Create, "three");
  EXPECT_EQ(Content(_path), "three");
}

TEST_F(LocalFileSystemServiceTest, AFileCanBeWrittenAndReadAlternately) {
  const auto file = _files.OpenFile(_data.Path() + "/file", FileOpenMode::Create);
  file->Write(AsBytes("abcdef"));
  EXPECT_EQ(file->Length(), 6);
  EXPECT_EQ(file->Seek(2), 2);
  // Reading 'c' leaves the position at 3, so X replaces 'd' and gives "abcXef"; cutting to 5 bytes
  // leaves "abcXe". The switch to writing works without a Seek by the caller.
  EXPECT_EQ(file->ReadByte(), 'c');
  file->Write(AsBytes("X"));
  file->SetLength(5);
  file->Seek(0);
  EXPECT_EQ(ReadAll(*file), "abcXe");
  file->Dispose();
  EXPECT_THROW(file->ReadByte(), engine::ObjectDisposedError);
}

TEST_F(LocalFileSystemServiceTest, ListsAndDeletesFiles) {
  _files.CreateDirectory(_data.Path() + "/a/b");
  // Created in reverse order to show that the list is sorted. The folder a/b must not appear in
  // it.
  for (const auto* name : {"/a/2", "/a/1"}) Write(_data.Path() + name, FileOpenMode::Create, "");
  EXPECT_THAT(_files.ListFiles(_data.Path() + "/a"), ElementsAre(_data.Path() + "/a/1", _data.Path() + "/a/2"));
  _files.DeleteFile(_data.Path() + "/a/1");
  // Deleting the same file again must not throw.
  _files.DeleteFile(_data.Path() + "/a/1");
  EXPECT_FALSE(_files.FileExists(_data.Path() + "/a/1"));
  EXPECT_TRUE(_files.FileExists(_data.Path() + "/a/2"));
  EXPECT_FALSE(_files.FileExists(_data.Path() + "/a/b"));
  EXPECT_TRUE(_files.DirectoryExists(_data.Path() + "/a/b"));
  EXPECT_THROW(_files.DeleteFile(_data.Path() + "/a/b"), engine::IoError);
  EXPECT_THROW(_files.ListFiles(_data.Path() + "/none"), engine::IoError);
}

TEST_F(LocalFileSystemServiceTest, AFailedSaveKeepsTheOldFile) {
  const std::string path = _data.Path() + "/file";
  _files.Save(path, [](Stream& file) { file.Write(AsBytes("old")); });
  const auto fail = [](Stream& file) {
    file.Write(AsBytes("half"));
    throw engine::IoError("disk full");
  };
  EXPECT_THROW(_files.Save(path, fail), engine::IoError);
  EXPECT_EQ(Content(path), "old");
  // The temporary file with the half-written content must be gone too.
  EXPECT_THAT(_files.ListFiles(_data.Path()), ElementsAre(path));
  _files.Save(path, [](Stream& file) { file.Write(AsBytes("new")); });
  EXPECT_EQ(Content(path), "new");
}

TEST_F(LocalFileSystemServiceTest, ProgramsSaveOneAfterAnother) {
  std::atomic<bool> isFree = false;
  auto lock = _files.LockFolder(_data.Path());
  std::thread other([&] {
    const auto next = _files.LockFolder(_data.Path());
    // LockFolder gives up after 3 seconds, so this holds only if the main thread finishes its part
    // sooner.
    EXPECT_TRUE(isFree);
  });

  // A writer that hung until others stopped waiting for it does no damage when it continues.
  const std::string path = _data.Path() + "/file";
  // Save unlinks this file's name and creates a new file under it. The late bytes then go to a
  // file without a name and never reach `path`.
  const auto late = _files.OpenFile(path + ".new", FileOpenMode::Create);
  _files.Save(path, [](Stream& file) { file.Write(AsBytes("new")); });
  late->Write(AsBytes("late"));
  late->Dispose();
  EXPECT_EQ(Content(path), "new");

  // Must be set before the lock is released, because the other thread checks it as soon as it gets
  // the lock.
  isFree = true;
  lock.reset();
  other.join();
}

TEST_F(LocalFileSystemServiceTest, LogsOnlyAtTheMostDetailedLevel) {
  engine::LogCapture log;
  _files.FileExists("/none");
  EXPECT_EQ(log.Lines().size(), 0u);
  HttpSettings::GetLogger()->SetLevel(LogLevel::All);
  _files.FileExists("/none");
  EXPECT_THAT(log.Texts(), ElementsAre(testing::HasSubstr("/none exists: false")));
  // The level was changed on the logger that the whole library shares, so later tests need the
  // settings reset.
  HttpSettings::Reset();
}

}  // namespace
}  // namespace net
