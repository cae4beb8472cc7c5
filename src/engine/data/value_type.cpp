/*
 * Defines the text description and AddField once, so that value_type.h only declares them.
 */
#include "engine/data/value_type.h"

namespace engine {

constinit const ValueType Description<std::string>::type = detail::WholeType<std::string>(ValueShape::Text);

void detail::AddField(std::vector<FieldInfo>& fields, const FieldInfo& field) { fields.push_back(field); }

}  // namespace engine
