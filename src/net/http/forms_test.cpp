/*
 * Checks the bodies and content types that a request produces from its fields: which format is
 * chosen, how names and texts are escaped or converted, and when the choice becomes final. The
 * fixture asks the request's work object for both directly, so no connection is involved.
 */
#include "net/http/forms.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "net/http/request_work.h"

namespace net {
namespace {

using testing::HasSubstr;
using testing::MatchesRegex;

class FormTest : public testing::Test {
 protected:
  std::string Body() { return std::string(AsText(_request.Work().GetEntityBody())); }
  std::string ContentType() {
    // The header is only set by PrepareRequest, so it has to run before the lookup.
    _request.Work().GetForm()->PrepareRequest(_request);
    return _request.Headers().Find("Content-Type")->at(0);
  }

  HttpRequest _request{Uri("https://a.test/"), HttpMethod::Post};
};

TEST_F(FormTest, IsUrlEncodedIfItsTextsAreShort) {
  // Asking for the body while there are no fields must not settle the form: those added below
  // still count.
  EXPECT_TRUE(_request.Work().GetEntityBody().empty());
  _request.AddField("a b", "1 & 2=é😀");
  // The 253 letters, one unit for é and two for the emoji make 256. In UTF-8 it would be 259
  // bytes, so counting bytes would wrongly select multipart.
  _request.AddField("c", std::string(253, 'x') + "é😀");  // 256 characters, in UTF-16 units
  EXPECT_THAT(Body(), MatchesRegex("a%20b=1%20%26%202%3D%C3%A9%F0%9F%98%80&c=x*%C3%A9%F0%9F%98%80"));
  EXPECT_EQ(ContentType(), "application/x-www-form-urlencoded");
}

TEST_F(FormTest, IsMultipartForLongTextsAndFiles) {
  _request.AddField("long", std::string(257, 'x'));
  _request.FieldCollector->Fields.push_back({"photo", "\x89PNG", "a\"\r\n.png", "image/png"});
  const std::string type = ContentType();
  ASSERT_THAT(type, MatchesRegex("multipart/form-data; boundary=\"[A-Za-z0-9]*\""));
  // The text up to and including the opening quote has 31 characters; taking 32 off the size also
  // drops the closing quote.
  const std::string boundary = type.substr(31, type.size() - 32);
  EXPECT_EQ(Body(), "--" + boundary +
                        "\r\nContent-Disposition: form-data; name=\"long\"\r\n"
                        "Content-Type: text/plain; charset=utf-8\r\nContent-Length: 257\r\n\r\n" +
                        std::string(257, 'x') + "\r\n--" + boundary +
                        "\r\nContent-Disposition: form-data; name=\"photo\"; filename=\"a%22%0D%0A.png\"\r\n"
                        "Content-Type: image/png\r\nContent-Length: 4\r\n\r\n\x89PNG\r\n--" +
                        boundary + "--\r\n");
  EXPECT_NE(MultipartForm(_request.FieldCollector).GetData(), Body());  // different boundary
}

TEST_F(FormTest, UsesTheRequestedEncoding) {
  _request.FormUsage = FormUsage::Multipart;
  _request.AddField("a", "Grüße 😀", "iso-8859-1");
  _request.AddField("b", "é", "utf-16le");
  _request.AddField("c", "é", "");
  // Seven bytes: five letters, the space and one question mark for the emoji. The literal is split
  // because the "e" would otherwise be read as another hex digit of \xdf.
  EXPECT_THAT(Body(), HasSubstr("charset=iso-8859-1\r\nContent-Length: 7\r\n\r\nGr\xfc\xdf"
                                "e ?\r\n"));
  // The explicit length of 4 keeps the zero byte, at which a plain C string would end.
  EXPECT_THAT(Body(), HasSubstr("charset=utf-16le\r\nContent-Length: 2\r\n\r\n" + std::string("\xe9\0\r\n", 4)));
  EXPECT_THAT(Body(), HasSubstr("name=\"c\"\r\nContent-Length: 2\r\n\r\né\r\n"));
  EXPECT_THROW(_request.AddField("d", "x", "no such"), engine::ArgumentError);
}

TEST_F(FormTest, TakesReplacedFieldsOnlyAfterARedirect) {
  _request.AddField("a", "1");
  // This first use settles the form, so the collector assigned below goes unnoticed until the
  // redirect.
  EXPECT_EQ(ContentType(), "application/x-www-form-urlencoded");
  _request.FieldCollector = std::make_shared<FormBase>();
  _request.AddField("b", "2");
  EXPECT_EQ(Body(), "a=1") << "the headers were already written";
  _request.Work().RedirectTo(Uri("https://a.test/next"));
  EXPECT_EQ(Body(), "b=2");
}

TEST_F(FormTest, RejectsUnknownUsages) {
  _request.AddField("a", "1");
  // The cast forces in a value without a name. The error is expected when the body is requested,
  // not on assignment.
  _request.FormUsage = static_cast<FormUsage>(4);
  EXPECT_THROW(Body(), engine::ArgumentError);
}

TEST_F(FormTest, IsAJsonObjectOnRequest) {
  _request.FormUsage = FormUsage::Json;
  _request.AddField("a", "1");
  _request.AddField("b", "é");
  EXPECT_EQ(Body(), R"({"a":"1","b":"\u00e9"})");
  EXPECT_EQ(ContentType(), "application/json");

  _request.FieldCollector->AddField("a", "2");
  // Needs a new form, because GetData of the one used above would return the body it has kept.
  EXPECT_THROW(JsonForm(_request.FieldCollector).GetData(), engine::ArgumentError);
}

}  // namespace
}  // namespace net
