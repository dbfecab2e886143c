#include "service/notices/web_mailbox.h"

#include "service/mail_server.h"

#include <QCryptographicHash>
#include <QJsonObject>
#include <QUuid>

namespace {

QString md5(const QString& text) {
  return QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5).toHex();
}
QString secret() { return QUuid::createUuid().toString(QUuid::Id128); }

HttpServer::Response styled(const QString& title, const QString& body) {
  return HttpServer::html(
      "<!doctype html><title>" + title +
      "</title><style>body{margin:0;font-size:15px;line-height:1.6;color:#222}"
      "h1{margin:0;padding:12px 15px;font-size:17px;background:#f2f4f6}p{margin:12px 15px}"
      "a{display:block;padding:10px 15px;border-bottom:1px solid #eee;color:inherit;text-decoration:none}"
      "small{display:block;color:#8e9298}</style><h1>" +
      title + "</h1>" + body);
}

HttpServer::Response refusal() {
  HttpServer::Response response = styled("登录失败", "<p>请返回后重新打开邮箱。</p>");
  response.status = 403;
  return response;
}

}  // namespace

WebMailbox::WebMailbox(HttpServer& http, const Organisation& organisation, const MailServer& mail,
                       const QByteArray& passwordDigest)
    : organisation_(organisation), mail_(mail), passwordDigest_(passwordDigest) {
  http.answer("/api/openkey/get/id/pm/format/json", [this](const HttpServer::Request&) {
    const QString id = QString::number(++lastKey_);
    return HttpServer::json({{"data", QJsonObject{{"kid", id}, {"kvalue", keys_[id] = secret()}}}});
  });
  http.answer("/smart/site/", [this](const HttpServer::Request& request) { return logIn(request); });
  http.answer("/smart/mail", [this](const HttpServer::Request& request) {
    return page(request.query.queryItemValue("ticket"), request.query.queryItemValue("mail"));
  });
}

// The path holds names and values in turn.
HttpServer::Response WebMailbox::logIn(const HttpServer::Request& request) {
  const QStringList steps = request.path.split('/').mid(4);
  QMap<QString, QString> field;
  for (qsizetype i = 0; i + 1 < steps.size(); i += 2)
    field[steps[i]] = QUrl::fromPercentEncoding(steps[i + 1].toUtf8());
  const auto* person = organisation_.personWithAccount(field["username"]);
  const QString key = keys_.take(field["openkid"]);
  QString signedText;
  for (const char* name : {"username", "pcode", "language", "mailbox", "xmid", "openkid"})
    signedText += field[name];
  if (!person || key.isEmpty() || field["pcode"] != md5(md5(field["username"]) + passwordDigest_) ||
      field["checksum"] != md5(signedText + key + kSalt)) {
    return refusal();
  }
  const QString ticket = secret();
  tickets_[ticket] = person->id;
  return page(ticket, field["xmid"]);
}

HttpServer::Response WebMailbox::page(const QString& ticket, const QString& mailSid) const {
  if (!tickets_.contains(ticket)) return refusal();
  const QString inbox = "/smart/mail?ticket=" + ticket;
  QString list;
  for (const MailServer::Mail& mail : mail_.mailOf(tickets_[ticket])) {
    const QString title = mail.title.toHtmlEscaped(),
                  sender = "<small>" + mail.sender.toHtmlEscaped() + "</small>";
    if (mail.sid == mailSid) {
      return styled(title, "<p>" + sender + "</p><p>" + mail.text.toHtmlEscaped() + "</p><a href='" + inbox +
                               "'>‹ 收件箱</a>");
    }
    list.prepend("<a href='" + inbox + "&mail=" + mail.sid + "'>" + title + sender + "</a>");
  }
  return styled("收件箱", list.isEmpty() ? "<p>没有邮件。</p>" : list);
}
