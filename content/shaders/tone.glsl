// From light to the colour that is shown.
vec3 tone(vec3 c)
{
    return c / (c + 0.155) * 1.019;
}

// Much light would bleach each colour to white: walls, roads and skies keep a quarter of their hue.
vec3 vivid(vec3 c)
{
    return c * mix(1.0 / (c + 0.155), vec3(1.0 / (max(c.r, max(c.g, c.b)) + 0.155)), 0.26) * 1.019;
}
