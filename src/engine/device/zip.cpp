/*
 * Packs a folder with libzip. Add walks the tree and only registers the files; zip_close reads,
 * compresses and writes them, so they must stay in place until then. Until that call succeeds,
 * leaving by an exception discards the new archive.
 */
#include "engine/device/zip.h"

#include <fmt/format.h>
#include <zip.h>

#include <memory>

#include "engine/base/errors.h"
#include "engine/base/files.h"

namespace engine {
namespace {

// The text comes from the open archive, so this has to run before the archive is discarded.
[[noreturn]] void Throw(const std::string& archive, zip_t* zip) {
  throw IoError(fmt::format("archive \"{}\": {}", archive, zip_strerror(zip)));
}

void Add(const std::string& archive, zip_t* zip, const std::string& folder, const std::string& inside) {
  for (const auto& name : Files::FilesIn(folder)) {
    zip_source_t* source = zip_source_file(zip, (folder + "/" + name).c_str(), 0, -1);
    if (!source) Throw(archive, zip);
    const auto index = zip_file_add(zip, (inside + name).c_str(), source, ZIP_FL_ENC_UTF_8);
    if (index < 0) {
      // The archive takes over the source only when adding succeeds; after a failure it must be
      // freed here.
      zip_source_free(source);
      Throw(archive, zip);
    }
    constexpr int Level = 2;  // quick, and small enough
    if (zip_set_file_compression(zip, static_cast<zip_uint64_t>(index), ZIP_CM_DEFLATE, Level) < 0) Throw(archive, zip);
  }
  // `inside` grows with the depth: b.txt in subfolder a is stored as "a/b.txt". Folders get no
  // entries of their own, so empty ones leave no trace.
  for (const auto& name : Files::FoldersIn(folder)) Add(archive, zip, folder + "/" + name, inside + name + "/");
}

}  // namespace

void ZipFolder(const std::string& archive, const std::string& folder) {
  int error = 0;
  std::unique_ptr<zip_t, decltype(&zip_discard)> zip(zip_open(archive.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &error),
                                                     &zip_discard);
  if (!zip) {
    // No archive exists to ask for a message, so the bare code is converted through a temporary
    // error, whose text is copied before it is released.
    zip_error_t text;
    zip_error_init_with_code(&text, error);
    const std::string message = zip_error_strerror(&text);
    zip_error_fini(&text);
    throw IoError(fmt::format("archive \"{}\": {}", archive, message));
  }
  Add(archive, zip.get(), folder, "");
  if (zip_get_num_entries(zip.get(), 0) == 0) {
    // The library does not write empty archives: this is one.
    Files::Write(archive, std::string("PK\5\6") + std::string(18, '\0'));
    return;
  }
  // After a failure the archive is still open, so Throw can read its error and the pointer then
  // discards it.
  if (zip_close(zip.get()) < 0) Throw(archive, zip.get());
  zip.release();  // zip_close has freed it
}

}  // namespace engine
