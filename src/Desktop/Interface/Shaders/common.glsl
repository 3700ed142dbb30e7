#version 330

in vec2 point;
flat in vec2 size;
flat in vec4 one;
flat in vec4 two;
flat in vec4 three;
flat in vec4 topColor;
flat in vec4 bottomColor;
flat in vec4 lineColor;
flat in vec4 behindColor;

uniform vec4 clipArea;
uniform float clipCorner;

out vec4 result;

float box(vec2 at, vec2 half_, vec4 radii)
{
    // Radii run with the clock from the upper left.
    vec2 side = at.x < 0.0 ? radii.xw : radii.yz;
    float r = at.y < 0.0 ? side.x : side.y;
    vec2 q = abs(at) - half_ + r;
    return min(max(q.x, q.y), 0.0) + length(max(q, 0.0)) - r;
}

// Whole areas are cut by the window; only round corners are left to do here.
float inClip()
{
    if (clipCorner <= 0.0)
    {
        return 1.0;
    }

    vec2 half_ = (clipArea.zw - clipArea.xy) * 0.5;
    return clamp(0.5 - box(gl_FragCoord.xy - clipArea.xy - half_, half_, vec4(clipCorner)), 0.0, 1.0);
}

vec4 premultiplied(vec4 color)
{
    return vec4(color.rgb * color.a, color.a);
}
