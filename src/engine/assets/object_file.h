// Prefabs and scenes as JSON that people write by hand (docs/content.md has the format).
//
//   {
//     "name": "door", "position": [3, 0],
//     "Door": {"panel": "#panel", "speed": 0.5},
//     "children": [{"name": "panel", "SpriteRenderer": {"sprite": "pictures/things/door"}}]
//   }
#pragma once

#include <string>

#include "engine/data/json_document.h"
#include "engine/objects/component.h"

namespace engine {

// Builds the object that a document describes, with its children. Throws a FormatError that names the file, the object
// and what was expected; everything built so far is destroyed.
GameObject& ReadObject(const Json& json, const std::string& file, Transform* parent = nullptr);
// The same for a scene, whose objects become children of a new object.
GameObject& ReadScene(const Json& json, const std::string& file, Transform* parent = nullptr);

}  // namespace engine
