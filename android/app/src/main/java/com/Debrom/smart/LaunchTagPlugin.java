package com.Debrom.smart;

import android.content.Intent;
import android.nfc.NdefMessage;
import android.nfc.NfcAdapter;
import android.os.Parcelable;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.annotation.CapacitorPlugin;
import java.nio.charset.StandardCharsets;

/** Reports the NFC tag that opened the application, as soon as the page listens. */
@CapacitorPlugin(name = "LaunchTag")
public class LaunchTagPlugin extends Plugin {

    @Override
    protected void handleOnNewIntent(Intent intent) {
        // From the list of recent applications, the intent of an earlier start comes again.
        boolean isRepeated = (intent.getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0;
        if (isRepeated || !NfcAdapter.ACTION_NDEF_DISCOVERED.equals(intent.getAction())) return;
        Parcelable[] messages = intent.getParcelableArrayExtra(NfcAdapter.EXTRA_NDEF_MESSAGES);
        // Any application may send such an intent, with anything in it.
        if (messages == null || messages.length == 0 || !(messages[0] instanceof NdefMessage message)) return;
        byte[] payload = message.getRecords()[0].getPayload();
        JSObject tag = new JSObject();
        tag.put("text", new String(payload, StandardCharsets.UTF_8));
        notifyListeners("tag", tag, true);
    }
}
