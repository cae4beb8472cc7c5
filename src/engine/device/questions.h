// Questions from the stand-ins for outside services: was the video watched to the end, was the purchase paid? Users
// answer on a panel, tests in code; an unattended run picks the first answer.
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
  // The real thing covers the whole screen: until this is answered, frames last 0 seconds.
  bool holdsGame = false;
  int number = 0;  // given by Ask
};

class Questions {
 public:
  const std::vector<Question>& Waiting() const { return _waiting; }  // oldest first
  bool HoldGame() const;

  void Answer(std::size_t question, int answer);
  // Answers the oldest question that offers this answer; throws InvalidOperationError if none does.
  void Answer(std::string_view answer);
  void AnswerAll();  // each with its first answer

  void Ask(Owner& owner, Question question);  // dropped when the owner ends

 private:
  std::vector<Question> _waiting;
  int _lastNumber = 0;
};

}  // namespace engine
