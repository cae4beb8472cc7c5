// A row of the panel in which the parameters of a thing are set: the parameter's name and a control for its value.
//
//   class LampParamEditor final : public ParamEditor {
//     void Bind(foundation::ParamDefinition& param) override {
//       if (auto* isLit = ParamAs<foundation::BoolParamDefinition>(param)) Follow(isLit->Value);
//     }
//   };
//
// A parameter that does not fit is logged, and the control stays unbound.
#pragma once

#include "engine/base/type_name.h"
#include "engine/ui/graphic.h"
#include "foundation/params/param_definition.h"

namespace ui {

class ParamEditor : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("name", &ParamEditor::_name)); }

  // The parameter must outlive this row.
  void Show(foundation::ParamDefinition& param);

 protected:
  virtual void Bind(foundation::ParamDefinition& param) = 0;

 private:
  engine::Ref<engine::Label> _name;
};

// The display name for a name in the code: the text with this key, such as "param.startsOpen", or otherwise the name in
// words.
std::string DisplayName(std::string_view textKey);

void LogTypeMismatch(const foundation::ParamDefinition& param, const std::string& expected);
void LogInvalidParams(const foundation::ParamDefinition& param);  // its options make no sense

// Logs an error and returns null if the parameter has another type.
template <class D>
D* ParamAs(foundation::ParamDefinition& param) {
  auto* const result = dynamic_cast<D*>(&param);
  if (!result) LogTypeMismatch(param, engine::TypeName(typeid(D)));
  return result;
}

// The value in the parameter's options, or `standard` without one.
int OptionOr(const foundation::ParamDefinition& param, const char* key, int standard);
float OptionOr(const foundation::ParamDefinition& param, const char* key, float standard);
bool OptionOr(const foundation::ParamDefinition& param, const char* key, bool standard);

}  // namespace ui
