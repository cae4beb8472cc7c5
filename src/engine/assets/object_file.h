// Objects in files: prefabs and scenes, in JSON that people write by hand (docs/content.md has the format).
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

// Builds the object of a document and all below it. Throws FormatError, which names the file, the object in it and what
// was expected; then nothing is left of it.
GameObject& ReadObject(const Json& json, const std::string& file, Transform* parent = nullptr);
// The same for a scene, whose objects become children of a new one.
GameObject& ReadScene(const Json& json, const std::string& file, Transform* parent = nullptr);

// The text of a prefab file that gives the same object again.
std::string WriteObject(const GameObject& object);

}  // namespace engine
