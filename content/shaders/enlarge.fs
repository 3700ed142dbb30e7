// A finished picture in the size of the window.
in vec2 place;
uniform sampler2D picture;
uniform vec2 one;                // size of a pixel of the picture
uniform vec2 drawn;              // how much of its sides is drawn into
out vec4 color;

void main()
{
    // Beside the part that is drawn into lies nothing.
    color = vec4(texture(picture, min(place * drawn, drawn - 0.5 * one)).rgb, 1.0);
}
