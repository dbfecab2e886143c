"""smtp_server.py plain|starttls|tls CERTIFICATE KEY: prints its port, then each mail as a line of JSON."""
import asyncio, email, email.policy, json, ssl, sys
from aiosmtpd.smtp import SMTP, AuthResult

mode, certificate, key = sys.argv[1:]
tls = ssl.create_default_context(ssl.Purpose.CLIENT_AUTH)
tls.load_cert_chain(certificate, key)


def check(server, session, envelope, mechanism, given):
    return AuthResult(success=(given.login, given.password) == (b"a@example.com", b"p:@/ss"), handled=False)


class Printer:
    async def handle_DATA(self, server, session, envelope):
        mail = email.message_from_bytes(envelope.content, policy=email.policy.strict)
        print(json.dumps({
            "isEncrypted": server.transport.get_extra_info("ssl_object") is not None,
            "envelope": [envelope.mail_from, *envelope.rcpt_tos],
            "subject": str(mail["Subject"]),
            "hasDateAndId": bool(mail["Date"].datetime and mail["Message-ID"]),
            "text": mail.get_body().get_content(),
            "attachments": {part.get_filename(): part.get_content().hex() for part in mail.iter_attachments()},
        }), flush=True)
        return "250 OK"


async def serve():
    def session():
        return SMTP(Printer(), hostname="localhost", authenticator=check, auth_required=True,
                    auth_require_tls=mode == "starttls", tls_context=tls if mode == "starttls" else None)
    server = await asyncio.get_running_loop().create_server(session, "127.0.0.1", 0, ssl=tls if mode == "tls" else None)
    print(server.sockets[0].getsockname()[1], flush=True)
    await server.serve_forever()

asyncio.run(serve())
