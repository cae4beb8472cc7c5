/*
 * Keeps one number in three forms: each setter derives the missing ones and hands all of them to
 * Set.
 */
#include "foundation/models/number_field.h"

#include "engine/base/maths.h"
#include "foundation/params/param_text.h"

namespace foundation {

void NumberField::SetText(const std::string& text) {
  const float exact = ParamFormat::ParseFloat(text);
  Set(text, engine::ToInteger(exact), exact);
}

void NumberField::SetInt(int value) { Set(ParamFormat::ToInvariant(value), value, static_cast<float>(value)); }

void NumberField::SetFloat(float value) { Set(ParamFormat::FloatToInvariant(value), engine::ToInteger(value), value); }

void NumberField::Set(std::string text, int whole, float exact) {
  // The text alone decides: "4" after "4.0" is a change, though the numbers are equal.
  if (text == _text) return;
  _text = std::move(text);
  _int = whole;
  _float = exact;
  // Comes last, because subscribers such as those of BindNumber read the new numbers back from the
  // field.
  Changed.PublishGuarded("a changed number");
}

}  // namespace foundation
