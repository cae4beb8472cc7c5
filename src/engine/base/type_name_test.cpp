/*
 * Checks that names read as in source code, including the shortened std::string.
 */
#include "engine/base/type_name.h"

#include <gtest/gtest.h>

namespace engine {

TEST(TypeName, MatchesTheSource) {
  EXPECT_EQ(TypeName<std::string>(), "std::string");
  EXPECT_EQ(TypeName<std::exception>(), "std::exception");
}

}  // namespace engine
