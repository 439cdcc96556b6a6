package com.Debrom.smart;

import android.os.Build;
import com.getcapacitor.PermissionState;
import com.getcapacitor.Plugin;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.getcapacitor.annotation.Permission;
import java.util.Collections;
import java.util.Map;

/** The permission to reach devices on the LAN. */
@CapacitorPlugin(
    name = "LanPermission",
    permissions = @Permission(alias = "lan", strings = "android.permission.ACCESS_LOCAL_NETWORK")
)
public class LanPermissionPlugin extends Plugin {

    /** Older versions of Android do not know the permission, and would never grant it. */
    @Override
    public Map<String, PermissionState> getPermissionStates() {
        if (Build.VERSION.SDK_INT >= 37) return super.getPermissionStates();
        return Collections.singletonMap("lan", PermissionState.GRANTED);
    }
}
