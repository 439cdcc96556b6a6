package com.Debrom.smart;

import android.content.Intent;
import android.os.Bundle;
import androidx.activity.EdgeToEdge;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        registerPlugin(LanPermissionPlugin.class);
        registerPlugin(LaunchTagPlugin.class);
        // Android restores an activity with the intent of its first start, which was handled then.
        if (savedInstanceState != null) setIntent(new Intent());
        super.onCreate(savedInstanceState);
        EdgeToEdge.enable(this);
    }
}
