#include "net/io/binary_record.h"

#include <gtest/gtest.h>

#include "engine/base/errors.h"
#include "net/io/pooled_memory_stream.h"

namespace net {
namespace {

TEST(BinaryRecord, HasTheLayoutOfStoredFiles) {
  PooledMemoryStream file;
  BinaryWriter writer(file);
  writer.WriteInt32(-2);
  writer.WriteBool(true);
  writer.WriteDateTime(engine::DateTime(1, engine::DateKind::Utc));
  writer.WriteText("ab");
  writer.WriteText(std::string(200, 'x'));
  using namespace std::string_view_literals;
  EXPECT_EQ(AsText(file.Content()).substr(0, 18), "\xfe\xff\xff\xff\1\1\0\0\0\0\0\0\x40\2ab\xc8\1"sv);

  file.Seek(0);
  BinaryReader reader(file);
  EXPECT_EQ(reader.ReadInt32(), -2);
  EXPECT_TRUE(reader.ReadBool());
  const auto time = reader.ReadDateTime();
  EXPECT_EQ(time.Ticks(), 1);
  EXPECT_EQ(time.Kind(), engine::DateKind::Utc);
  EXPECT_EQ(reader.ReadText(), "ab");
  EXPECT_EQ(reader.ReadText().size(), 200u);
  EXPECT_THROW(reader.ReadBool(), engine::IoError);
}

TEST(BinaryRecord, AllocatesNothingForDamagedLengths) {
  for (const std::string_view damaged : {"\xff\xff\xff\xff\x0f short", "\xff\xff\xff\xff\xff\xff"}) {
    PooledMemoryStream file;
    file.Write(AsBytes(damaged));
    file.Seek(0);
    EXPECT_THROW(BinaryReader(file).ReadText(), engine::Error);
  }
}

}  // namespace
}  // namespace net
