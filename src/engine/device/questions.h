// What the stand-ins for outside services ask: is the video watched to the end, is the purchase paid? A person answers
// on a panel, a test in its code, and in an unattended run the first answer comes by itself.
//
//   outside.questions.Answer("watched");
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/streams/owner.h"

namespace engine {

struct Question {
  std::string text;
  std::vector<std::string> answers;
  std::function<void(int answer)> then;
  // The real thing covers the whole screen: until it is answered, the program steps with 0 seconds.
  bool holdsGame = false;
  int number = 0;  // given by Ask
};

class Questions {
 public:
  const std::vector<Question>& Waiting() const { return _waiting; }  // oldest first
  bool HoldGame() const;

  void Answer(std::size_t question, int answer);
  // The oldest question that knows this answer; throws InvalidOperationError when none does.
  void Answer(std::string_view answer);
  void AnswerAll();  // each with its first answer

  void Ask(Owner& owner, Question question);  // dropped when the owner ends

 private:
  std::vector<Question> _waiting;
  int _lastNumber = 0;
};

}  // namespace engine
